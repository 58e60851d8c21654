#pragma once
#include "engine/Statics.h"

class gameManger {
public:
    static inline Flag Savadate; ///< "game3" has been left: the song page loads its results again
};
