#pragma once
#include "engine/Statics.h"

class SetAlls {
public:
    static inline Flag MyInformation; ///< the Me tab has been opened: load the personal information
};
