#pragma once
#include "engine/Statics.h"
#include "webapi/Records.h"

/// The tile of one work: a draft, a work handed in, or a collected one.
class CreationPosters {
public:
    /// The work that was handed to the editor or the player; none for a new work.
    static inline UserStatic<std::optional<QK::WebAPI::Client::CreativeCenter>> PlayCreation;
};
