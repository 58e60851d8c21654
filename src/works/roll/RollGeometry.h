#pragma once
#include "works/roll/RollTools.h"

namespace game5_Play {

/// The roll's magnification. It grows in tenths around a point, and goes back in one step. Points are measured from the
/// middle of the view.
class RollZoom {
public:
    void zoomIn(double x, double y);
    void reset() { *this = {}; }
    /// Two fingers have come down so far apart, in pixels.
    void beginPinch(double distance) { m_distanceLast = distance; }
    /// They have moved; the point is the middle between them.
    void pinch(double distance, double x, double y);

    double scale() const { return 1 + m_tenths / 10.0; }
    double x() const { return m_x; }
    double y() const { return m_y; }

private:
    int m_tenths = 0;
    double m_x = 0, m_y = 0, m_distanceLast = 0;
};

/// Where times and keys lie in a view of the roll, in pixels with y down: time runs to the right, the pedal's lane is on
/// top, and the keys follow from the highest down.
struct RollGeometry {
    static constexpr double UnitsPerSecond = 200, MarkerUnits = 33, PedalLaneUnits = 64;
    struct Row {
        double top, height;
        double middle() const { return top + height / 2; }
    };

    double width = 0, height = 0;
    double unit = 1;     ///< pixels for a design unit
    double pointerX = 0; ///< of the time pointer, without zoom
    double showTimeMs = 0;
    RollZoom zoom = {};

    double pixelsPerSecond() const { return UnitsPerSecond * unit * zoom.scale(); }
    double xOf(double timeMs) const;
    double timeMsAt(double x) const { return showTimeMs + (x - xOf(showTimeMs)) / pixelsPerSecond() * 1000; }
    Row rowOf(int keyNum) const;
    /// What is nearest to a finger that reaches so many pixels: the rows are much thinner than a finger.
    RollSpot spotAt(const Roll &roll, double x, double y, double reach) const;
};

}
