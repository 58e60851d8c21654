#pragma once

class game3UImanger {
public:
    static inline bool IsReturnScreenFaderInGame3 = false; ///< "game3" wants to be left
};
