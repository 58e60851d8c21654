#include "works/roll/RollGeometry.h"

#include <algorithm>
#include <cmath>

namespace game5_Play {

void RollZoom::zoomIn(double x, double y)
{
    if (scale() > 3)
        return;
    ++m_tenths;
    m_x -= x / 10;
    m_y -= y / 10;
}

void RollZoom::pinch(double distance, double x, double y)
{
    // Measured from the last step, not from the last frame: a slow pinch counts too.
    constexpr double StepPixels = 10;
    if (std::abs(distance - m_distanceLast) <= StepPixels)
        return;
    if (distance > m_distanceLast)
        zoomIn(x, y);
    else
        reset();
    m_distanceLast = distance;
}

double RollGeometry::xOf(double timeMs) const
{
    return width / 2 + zoom.x() + (pointerX - width / 2) * zoom.scale() + (timeMs - showTimeMs) / 1000 * pixelsPerSecond();
}

RollGeometry::Row RollGeometry::rowOf(int keyNum) const
{
    const double lane = PedalLaneUnits * unit, row = (height - lane) / (PedalKey - 1);
    const Row plain = keyNum == PedalKey ? Row{0, lane} : Row{height - keyNum * row, row};
    return {height / 2 + zoom.y() + (plain.top - height / 2) * zoom.scale(), plain.height * zoom.scale()};
}

RollSpot RollGeometry::spotAt(const Roll &roll, double x, double y, double reach) const
{
    RollSpot nearest;
    double least = reach;
    for (const auto &block : roll.around(timeMsAt(x - reach), timeMsAt(x + reach))) {
        const double left = xOf(block.DGStatrTime), right = xOf(block.endMs());
        const double distance = std::hypot(x - std::clamp(x, left, right), y - rowOf(block.keyNum).middle());
        if (distance > least)
            continue;
        least = distance;
        const bool nearEnd = x > (left + right) / 2 && x > right - reach;
        nearest = {block.id, block.isPedal() && nearEnd};
    }
    return nearest;
}

}
