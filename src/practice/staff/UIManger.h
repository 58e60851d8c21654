#pragma once

class UIManger {
public:
    static inline bool IsReturnScreenFaderInOutShuPing = false; ///< "game4" wants to be left
};
