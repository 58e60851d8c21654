#pragma once
// From places in a score to playing time and back. Playhead, falling notes and piano all go by this one line.
#include <algorithm>
#include <vector>

namespace score {

constexpr double QuarterUnits = 256, WholeUnits = 4 * QuarterUnits;
constexpr double DefaultBpm = 70;
constexpr double ShortestKeyMs = 100;

/// A tempo counts quarters a minute, whatever the time signature.
constexpr double quartersToMs(double quarters, double bpm) { return quarters * 60000 / bpm; }
constexpr double msToQuarters(double ms, double bpm) { return ms * bpm / 60000; }
/// How long a key is held for a note of this length.
constexpr double heldMs(double quarters, double bpm, bool isReleasedEarly = false)
{
    return std::max(ShortestKeyMs, quartersToMs(quarters, bpm) - (isReleasedEarly ? 100 : 0));
}

/// Steady but for the ramps that "渐快" and "渐慢" begin. Along a ramp the length of a beat changes evenly until it is
/// shorter or longer by `jiankuaiBili`; after it the first tempo holds again. Positions outside the score are steady too.
class TimeLine {
public:
    static constexpr double jiankuaiBili = 0.5;

    /// In score units. Ramps are added in order and don't overlap; an empty one is ignored.
    void addRamp(double start, double end, bool isFaster);

    /// Playing time in quarters at a position in score units, and its inverse.
    double timeAt(double position) const;
    double positionAt(double time) const;

    double msAt(double position, double bpm) const { return quartersToMs(timeAt(position), bpm); }
    double positionAtMs(double ms, double bpm) const { return positionAt(msToQuarters(ms, bpm)); }

private:
    struct Ramp {
        double start, length;
        double change;      // of a beat's length at the end, as a fraction
        double playedStart; // `start` with the ramps before it applied
        double playedLength() const { return length * (1 + change / 2); }
    };
    std::vector<Ramp> m_ramps;
};

}
