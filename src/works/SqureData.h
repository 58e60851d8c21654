#pragma once
#include "engine/Statics.h"

/// The creative square.
class SqureData {
public:
    static inline SceneStatic<bool> SqureDataSousuo; ///< its search is open
    static inline Flag isStartCom;                   ///< the first page has been opened: show all works
};
