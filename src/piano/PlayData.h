#pragma once
#include "piano/Models.h"

namespace QK::Piano::Communication::Models {

/// A song ready for auto-play.
class PlayData {
public:
    PlayData() = default;
    explicit PlayData(std::vector<PlayKey> playKeys);
    /// Appends the keys of the bytes, see PlayFile.
    void GetPlayKeys(ByteView bytes, int32_t timeDelay = 0);

    std::vector<PlayKey> playKeys;
    uint32_t playlen = 0; ///< ms: where the last-sounding key ends

private:
    void measure(size_t from);
};

}
