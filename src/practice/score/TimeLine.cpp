#include "TimeLine.h"

#include <cmath>

namespace score {

void TimeLine::addRamp(double start, double end, bool isFaster)
{
    if (end > start)
        m_ramps.push_back({start, end - start, isFaster ? -jiankuaiBili : jiankuaiBili, timeAt(start) * QuarterUnits});
}

double TimeLine::timeAt(double position) const
{
    const auto next = std::ranges::upper_bound(m_ramps, position, {}, &Ramp::start);
    if (next == m_ramps.begin())
        return position / QuarterUnits;
    const Ramp &ramp = next[-1];
    const double inside = std::min(position - ramp.start, ramp.length);
    return (ramp.playedStart + position - ramp.start + ramp.change * inside * inside / (2 * ramp.length)) / QuarterUnits;
}

double TimeLine::positionAt(double time) const
{
    const double played = time * QuarterUnits;
    const auto next = std::ranges::upper_bound(m_ramps, played, {}, &Ramp::playedStart);
    if (next == m_ramps.begin())
        return played;
    const Ramp &ramp = next[-1];
    const double since = played - ramp.playedStart;
    if (since >= ramp.playedLength())
        return ramp.start + ramp.length + since - ramp.playedLength();
    return ramp.start + 2 * since / (1 + std::sqrt(1 + 2 * ramp.change * since / ramp.length));
}

}
