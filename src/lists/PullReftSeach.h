#pragma once

/// The list of the search.
class PullReftSeach {
public:
    static inline int PreSeach = 0;  ///< asks it to show 1: earlier searches, 2: what was found
    static inline int FistClick = 0; ///< 1: build the list for it, 2: refresh it
};
