#pragma once

class game5Uimanger {
public:
    static inline bool IsReturnScreenFaderInGame5 = false; ///< "game5" wants to be left
};
