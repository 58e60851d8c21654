#include "piano/InstructHandle.h"

#include "piano/PianoGateway.h"
#include "piano/Piano_Acquisition.h"
#include "piano/Piano_Config.h"
#include "piano/Piano_DirectPlay.h"
#include "piano/Piano_Live.h"
#include "piano/Piano_Play.h"

#include <stdexcept>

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

Bytes InstructHandle::ConvertHexStringToBytes(std::string hexString)
{
    std::erase(hexString, ' ');
    if (hexString.size() % 2 != 0)
        throw std::invalid_argument("参数长度不正确");
    Bytes bytes;
    for (size_t at = 0; at < hexString.size(); at += 2)
        bytes.push_back(ByteTools::GetBytes(std::string_view(hexString).substr(at, 2), " ", 16)[0]);
    return bytes;
}

}
