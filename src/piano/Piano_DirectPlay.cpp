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

void Piano_DirectPlay::LetGo()
{
    std::vector<Key> keys;
    for (uint8_t key = 1; key <= 89; ++key)
        keys.emplace_back(key, uint16_t(0));
    Play(std::span(keys).first(45));
    Play(std::span(keys).subspan(45));
}

void Piano_DirectPlay::Quit() { PianoGateway::PlayMode(WorkModeEnum::Connected); }

void Piano_DirectPlay::Handle(const Instruct &instruct)
{
    std::vector<Key> keys;
    if (instruct.InstructType() == ConInstructEnum::DirectPlayKeyExecOK && Instruct_Keys::read(instruct, keys) && !keys.empty())
        DirectPlayKeyExecOK.raise(keys);
}

}
