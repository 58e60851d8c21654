#pragma once
#include "account/SeverLoad.h"
#include "engine/Statics.h"

/// The creative square.
class SqureData {
public:
    static inline SceneStatic<bool> SqureDataSousuo;    ///< its search is open
    static inline Flag isStartCom;                      ///< the first page has been opened: show all works
    static inline SceneStatic<int> CreateCertenType{5}; ///< the tab; 6 is that of the downloaded works

    /// The folder of the caches of the square and the player.
    static QString Paths() { return SeverLoad::LocalAllPaths + "/AllCreateImage"; }
};
