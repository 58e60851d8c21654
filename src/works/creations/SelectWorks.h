#pragma once
#include "engine/Statics.h"
#include "webapi/Records.h"

/// The picker in which a teacher chooses the work that goes with an application for certification.
class SelectWorks {
public:
    static inline UserStatic<std::optional<QK::WebAPI::Client::CreativeCenter>> VideoCreative;
};
