#pragma once

class Quit1 {
public:
    static inline bool IsReturnScreenFaderInLED = false; ///< "LED" wants to be left
};
