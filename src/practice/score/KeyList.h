#pragma once
// What auto-play hands the piano.
#include "Forces.h"

namespace score {

constexpr int64_t KeyTimeLimitMs = 1 << 24; ///< a time has 24 bits on the wire
constexpr int LongestKeyMs = 65535;

struct TimedKey {
    int64_t timeMs = 0;
    int key = 0; ///< 1 to 88, or `PedalKey`
    int force = 0;
    int lengthMs = 0;
    bool operator==(const TimedKey &) const = default;
};

/// A key within the piano's limits of force and length. It lies 1 ms after its onset, so that a start there includes it.
TimedKey timedKey(double onsetMs, int key, int force, double lengthMs);

/// The struck notes of the staves that `settings` lets auto-play play, and the pedal, in order of time.
std::vector<TimedKey> keyList(const Score &score, const SetProperty &settings, const ForceInputs &forces);

/// All times are below `KeyTimeLimitMs`.
bool fitsThePiano(const std::vector<TimedKey> &keys);

}
