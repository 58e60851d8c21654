#pragma once

/// The creative square.
class SqureData {
public:
    static inline bool SqureDataSousuo = false; ///< its search is open
    static inline bool isStartCom = false;      ///< the first page has been opened: show all works
};
