#pragma once
#include "piano/Models.h"

namespace QK::Piano::Communication::Models {

/// A practice recording as bytes: its key records back to back.
class LiveFile {
public:
    /// The keys from startpos on.
    static Bytes GetLiveDatas(std::span<const LiveKey> liveKeys, size_t startpos = 0);
    /// The given keys and after them those of the bytes. A partial record at the end is ignored.
    static std::vector<LiveKey> GetLiveKeys(ByteView bytes, std::vector<LiveKey> liveKeys = {});
};

}
