#include "social/bubbles/ProgressRing.h"

#include <QPainter>

ProgressRing::ProgressRing(QQuickItem *parent) : PaintedItem(parent)
{
    connect(this, &ProgressRing::lookChanged, this, [this] { update(); });
}

void ProgressRing::paint(QPainter *painter)
{
    constexpr int Degree = 16; // in the units of drawArc
    const double inset = m_thickness / 2 + 1;
    const QRectF ring = boundingRect().adjusted(inset, inset, -inset, -inset);
    painter->setRenderHint(QPainter::Antialiasing);
    painter->setPen(QPen(m_track, m_thickness));
    painter->drawEllipse(ring);
    if (m_value <= 0)
        return;
    painter->setPen(QPen(m_color, m_thickness, Qt::SolidLine, Qt::RoundCap));
    painter->drawArc(ring, 90 * Degree, -qRound(std::min(m_value, 1.0) * 360 * Degree));
}
