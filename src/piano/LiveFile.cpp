#include "piano/LiveFile.h"

#include <algorithm>

namespace QK::Piano::Communication::Models {

Bytes LiveFile::GetLiveDatas(std::span<const LiveKey> liveKeys, size_t startpos)
{
    auto keys = liveKeys.subspan(std::min(startpos, liveKeys.size()));
    Bytes bytes(keys.size() * LiveKey::LENGHT);
    for (size_t i = 0; i < keys.size(); ++i)
        keys[i].WriteBytes(bytes, i * LiveKey::LENGHT);
    return bytes;
}

std::vector<LiveKey> LiveFile::GetLiveKeys(ByteView bytes, std::vector<LiveKey> liveKeys)
{
    for (size_t at = 0; at + LiveKey::LENGHT <= bytes.size(); at += LiveKey::LENGHT)
        liveKeys.emplace_back(bytes, at);
    return liveKeys;
}

}
