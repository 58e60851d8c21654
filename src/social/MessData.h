#pragma once
#include "engine/Statics.h"

class MessData {
public:
    static inline Flag ReturnFistPage; ///< asks the home screen for its first page
};
