#include "piano/InstructHandle.h"

#include "piano/PianoGateway.h"
#include "piano/Piano_Acquisition.h"
#include "piano/Piano_Config.h"
#include "piano/Piano_DirectPlay.h"
#include "piano/Piano_Live.h"
#include "piano/Piano_Play.h"

namespace QK::Piano::Communication::Manager {

using namespace Models;

void InstructHandle::Handle(const Instruct &instruct)
{
    int type = int(instruct.InstructType());
    if (type >= 240)
        return;
    if (type >= 224)
        return Piano_Config::Handle(instruct);
    switch (PianoGateway::workMode) {
    case WorkModeEnum::AutoPlay: return Piano_Play::Handle(instruct);
    case WorkModeEnum::Acquisition: return Piano_Acquisition::Handle(instruct);
    case WorkModeEnum::LivePlay: return Piano_Live::Handle(instruct);
    case WorkModeEnum::DirectPlay: return Piano_DirectPlay::Handle(instruct);
    case WorkModeEnum::ConfigNetWork: // its own replies are all above 223
    case WorkModeEnum::WaitConnect:
    case WorkModeEnum::Connected:
    case WorkModeEnum::Unknown: return;
    }
}

}
