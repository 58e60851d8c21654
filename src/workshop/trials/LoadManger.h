#pragma once
#include <QPointF>

/// Draws curves; it loads nothing.
struct LoadManger {
    /// The point at `t` (0 to 1) of the curve from p0 to p2 that p1 pulls.
    static QPointF Bezier(QPointF p0, QPointF p1, QPointF p2, double t)
    {
        return (1 - t) * ((1 - t) * p0 + t * p1) + t * ((1 - t) * p1 + t * p2);
    }
};
