#pragma once

class SetAlls {
public:
    static inline bool MyInformation = false; ///< the Me tab has been opened: load the personal information
};
