#include "piano/PlayData.h"

#include "piano/PlayFile.h"

#include <algorithm>

namespace QK::Piano::Communication::Models {

PlayData::PlayData(std::vector<PlayKey> playKeys) : playKeys(std::move(playKeys)) { measure(0); }

void PlayData::GetPlayKeys(ByteView bytes, int32_t timeDelay)
{
    size_t from = playKeys.size();
    std::ranges::move(PlayFile::GetPlayKeys(bytes, timeDelay), std::back_inserter(playKeys));
    measure(from);
}

void PlayData::measure(size_t from)
{
    for (size_t i = from; i < playKeys.size(); ++i)
        playlen = std::max(playlen, playKeys[i].Time + playKeys[i].Length);
}

}
