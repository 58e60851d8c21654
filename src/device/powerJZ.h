#pragma once

class powerJZ {
public:
    static inline bool IsReturnScreenFaderInpowerJZ = false; ///< "powerJZ" wants to be left
};
