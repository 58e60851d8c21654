#pragma once

class MessData {
public:
    static inline bool ReturnFistPage = false; ///< asks the home screen for its first page
};
