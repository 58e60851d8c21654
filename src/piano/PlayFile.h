#pragma once
// Songs and recordings as bytes: their key records back to back, nothing before or after.
#include "piano/Models.h"

namespace QK::Piano::Communication::Models {

class PlayFile {
public:
    static Bytes GetPlayDatas(std::span<const PlayKey> playKeys);
    /// timeDelay (ms) shifts every key. A partial record at the end is ignored.
    static std::vector<PlayKey> GetPlayKeys(ByteView bytes, int32_t timeDelay = 0);
    /// Keys of the older song text. Lines that don't follow its form are logged and skipped; a key or force that is
    /// no number throws std::invalid_argument.
    static std::vector<PlayKey> GetPlayDataByOldText(std::span<const std::string> textlists);
};

}
