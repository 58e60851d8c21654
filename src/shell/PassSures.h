#pragma once

class PassSures {
public:
    static inline bool isLoading = false; ///< a switch to a sub-scene is starting
};
