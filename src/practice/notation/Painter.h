#pragma once
// Draws engraved rows with QPainter. Needs a QGuiApplication for its fonts; the platform "offscreen" will do.
#include "Layout.h"

#include <QColor>
#include <QImage>
#include <functional>
#include <span>

class QPainter;

namespace notation {

/// Where shapes go on a painter that has no transformation of its own.
struct Frame {
    QPoint originPx;    ///< the row's point (0, 0)
    qreal spacePx = 10; ///< staff lines are evenly spaced if this is a whole number
    QRect visiblePx;    ///< what lies outside is skipped
};

/// Straight lines are put on whole pixels. `colourOf` is asked for each shape that is drawn.
void paint(QPainter &painter, std::span<const Shape> shapes, const Frame &frame,
           const std::function<QColor(const Shape &)> &colourOf);

/// All rows below one another, black on white; smaller than `spacePx` if the picture would be too large otherwise.
QImage pictureOf(const Layout &layout, int spacePx = 18);

/// The width of a printed page's rows, for `pictureOf`.
constexpr float PageWidth = 108;

}
