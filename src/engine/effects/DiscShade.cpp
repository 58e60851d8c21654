/*
 * Dims what lies beneath with two sectors of a disc, one clear at the rim and one grey there, both
 * of the same shade at the centre. paint() and contains() build on the same rim(), so the drawn
 * outline and the touchable one agree.
 */
#include "engine/effects/DiscShade.h"

#include <QPainter>

#include <numbers>

DiscShade::DiscShade(QQuickItem *parent) : PaintedItem(parent)
{
    setAntialiasing(true);
    for (auto changed : {&DiscShade::showPercentChanged, &DiscShade::segementsChanged})
        connect(this, changed, this, [this] { update(); });
}

QColor DiscShade::GetOriginColor() const
{
    // A share of 0.5 gives 60 + 98 = 158.
    const int level = GRAY_COLOR.red() + qRound((255 - GRAY_COLOR.red()) * share());
    return {level, level, level};
}

/// Anticlockwise from the right.
QPolygonF DiscShade::rim(int firstSegment, int lastSegment) const
{
    QPolygonF points;
    for (int i = firstSegment; i <= lastSegment; ++i) {
        // With 100 segments, point 25 is at the top: y grows downwards, hence the minus.
        const qreal angle = 2 * std::numbers::pi * i / segments();
        points += boundingRect().center() + QPointF(std::cos(angle), -std::sin(angle)) * width() / 2;
    }
    return points;
}

bool DiscShade::contains(const QPointF &point) const { return rim(0, segments()).containsPoint(point, Qt::OddEvenFill); }

void DiscShade::paint(QPainter *painter)
{
    const QPointF centre = boundingRect().center();
    const auto fill = [&](int first, int last, QColor atRim) {
        // Black of alpha 255 - grey, laid over a picture, scales it by grey / 255: a grey of 60
        // becomes alpha 195.
        const auto dimmingTo = [](QColor grey) { return QColor(0, 0, 0, 255 - grey.red()); };
        QRadialGradient shade(centre, width() / 2);
        shade.setStops({{0, dimmingTo(GetOriginColor())}, {1, dimmingTo(atRim)}});
        painter->setBrush(shade);
        if (first < last)
            painter->drawPolygon(rim(first, last) << centre);
    };
    // Rounded down, so a segment turns bright only when its whole share is reached: 0.5 of 100
    // gives 50, the upper half.
    const int bright = int(share() * segments());
    painter->setPen(Qt::NoPen);
    painter->setCompositionMode(QPainter::CompositionMode_Plus); // no seam where the two sectors meet
    fill(0, bright, Qt::white);
    fill(bright, segments(), GRAY_COLOR);
}
