#pragma once

class WAMStartUI {
public:
    static inline bool IsReturnScreenFaderInMouse = false; ///< "WAM" wants to be left
};
