#pragma once
#include <array>

/// What is known of the connected piano's action.
struct PianoConfigure {
    static inline std::array<int, 88> minPowerArray{}; ///< the least force that sounds each key, from key 1

    // To and from the piano's text slot on the server, as a JSON array; both block. The sensor calibration keeps its
    // text in the same slot, so Save() overwrites that, and Read() refuses it. False when nothing was done.
    static bool Save();
    static bool Read();

    /// A force of 1 or more on the scale of the web API, for the kind of piano that is connected.
    static int PowerTransformation(float power);
};
