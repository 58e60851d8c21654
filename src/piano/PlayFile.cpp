#include "piano/PlayFile.h"

#include "piano/PlayData_Old.h"

#include <stdexcept>

namespace QK::Piano::Communication::Models {

Bytes PlayFile::GetPlayDatas(std::span<const PlayKey> playKeys)
{
    Bytes bytes(playKeys.size() * PlayKey::LENGHT);
    for (size_t i = 0; i < playKeys.size(); ++i)
        playKeys[i].WriteBytes(bytes, i * PlayKey::LENGHT);
    return bytes;
}

std::vector<PlayKey> PlayFile::GetPlayKeys(ByteView bytes, int32_t timeDelay)
{
    std::vector<PlayKey> keys;
    keys.reserve(bytes.size() / PlayKey::LENGHT);
    for (size_t at = 0; at + PlayKey::LENGHT <= bytes.size(); at += PlayKey::LENGHT)
        keys.emplace_back(bytes, at, timeDelay);
    return keys;
}

std::vector<PlayKey> PlayFile::GetPlayDataByOldText(std::span<const std::string> textlists)
{
    constexpr int pedalKey = 89;
    std::vector<PlayKey> keys;
    constexpr size_t none = SIZE_MAX;
    size_t pedal = none; // the one that is down, as its place in keys
    int time = 0;
    auto release = [&] {
        if (pedal != none)
            keys[pedal].Length = uint16_t(uint32_t(time) - keys[pedal].Time);
        pedal = none;
    };
    for (auto &text : textlists) {
        auto line = PlayData_Old::GetPianoPlayCodes(text);
        if (!line)
            continue;
        time = line->time;
        for (auto &code : line->PlayCodes) {
            auto number = PlayData_Old::number(code.key), force = PlayData_Old::number(code.dynamics);
            if (!number || !force)
                throw std::invalid_argument("错误的按键：" + code.key + " " + code.dynamics);
            bool isPedal = *number == pedalKey;
            if (isPedal)
                release();
            if (isPedal ? *force <= 1 : code.duration == 0 && *force == 0)
                continue;
            if (isPedal)
                pedal = keys.size();
            keys.emplace_back(uint16_t(keys.size()), uint32_t(time), uint8_t(*number), uint16_t(isPedal ? *force : 501 - *force),
                              uint16_t(code.duration));
        }
    }
    release();
    return keys;
}

}
