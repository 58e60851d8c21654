#pragma once

/// The songs of the category grid.
class DataSouresMrg4 {
public:
    static inline bool isLoadDatas = false; ///< the category has changed: choose the songs anew
};
