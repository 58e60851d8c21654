#include "piano/Piano_DirectPlay.h"

#include "piano/PianoGateway.h"

namespace QK::Piano::Communication::Manager {

using namespace Models;

void Piano_DirectPlay::Init() { PianoGateway::PlayMode(WorkModeEnum::DirectPlay); }

void Piano_DirectPlay::Play(std::span<const Key> keys)
{
    if (PianoGateway::workMode == WorkModeEnum::DirectPlay)
        PianoGateway::SendKey(ConInstructEnum::DirectPlayKey, keys);
}

void Piano_DirectPlay::Quit() { PianoGateway::PlayMode(WorkModeEnum::Connected); }

void Piano_DirectPlay::Handle(const Instruct &instruct)
{
    std::vector<Key> keys;
    if (instruct.InstructType() == ConInstructEnum::DirectPlayKeyExecOK && Instruct_Keys::read(instruct, keys) && !keys.empty())
        DirectPlayKeyExecOK.raise(keys);
}

}
