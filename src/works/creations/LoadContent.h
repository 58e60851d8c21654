#pragma once
#include "engine/Statics.h"
#include "webapi/Records.h"

/// My creations: the user's works, drafts and collections.
class LoadContent {
public:
    using CreativeCenter = QK::WebAPI::Client::CreativeCenter;

    /// The draft that the editor has just saved, new or not. The page takes it.
    static inline UserStatic<std::optional<CreativeCenter>> CretionCentronsss;
    /// The editor was entered from a draft's tile.
    static inline UserStatic<bool> isCGOpen;
};
