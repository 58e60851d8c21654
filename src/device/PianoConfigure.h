#pragma once
#include <array>

/// What is known of the connected piano's action.
struct PianoConfigure {
    static inline std::array<int, 88> minPowerArray{}; ///< the least force that sounds each key, from key 1
};
