#include "practice/mole/Crayon.h"

#include <QGuiApplication>

#include <numbers>

Crayon::Crayon(QPainter &painter, QSizeF area, QSizeF box) : m_painter(painter)
{
    painter.setRenderHint(QPainter::Antialiasing);
    painter.scale(area.width() / box.width(), area.height() / box.height());
    outline(0);
}

void Crayon::outline(double width, QColor colour)
{
    m_painter.setPen(width > 0 ? QPen(colour, width, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin) : QPen(Qt::NoPen));
}

void Crayon::shape(const QPainterPath &path, const QBrush &fill)
{
    m_painter.setBrush(fill);
    m_painter.drawPath(path);
}

void Crayon::oval(QPointF centre, double radiusX, double radiusY, const QBrush &fill)
{
    m_painter.setBrush(fill);
    m_painter.drawEllipse(centre, radiusX, radiusY);
}

void Crayon::box(QRectF rect, double radius, const QBrush &fill)
{
    m_painter.setBrush(fill);
    m_painter.drawRoundedRect(rect, radius, radius);
}

void Crayon::star(QPointF centre, double radius, double inner, int points, const QBrush &fill)
{
    QPolygonF corners;
    for (int i = 0; i < 2 * points; ++i) {
        const double angle = std::numbers::pi * i / points;
        corners += centre + QPointF(std::sin(angle), -std::cos(angle)) * (i % 2 ? inner : radius);
    }
    m_painter.setBrush(fill);
    m_painter.drawPolygon(corners);
}

void Crayon::curve(QPointF from, QPointF bend, QPointF to, const QBrush &fill)
{
    QPainterPath path(from);
    path.quadTo(bend, to);
    if (fill != Qt::NoBrush)
        path.closeSubpath();
    shape(path, fill);
}

void Crayon::text(QPointF centre, int size, const QString &words, QColor colour)
{
    QFont font = QGuiApplication::font();
    font.setPixelSize(size);
    font.setBold(true);
    m_painter.save();
    m_painter.setFont(font);
    m_painter.setPen(colour);
    m_painter.drawText(centre + QPointF(-QFontMetricsF(font).horizontalAdvance(words) / 2, 0.37 * size), words);
    m_painter.restore();
}

QColor Crayon::noteColour(int hole)
{
    constexpr QRgb Rainbow[] = {0xe5484d, 0xf2801e, 0xf7c52b, 0x3fa34d, 0x1fadc0, 0x3f74dd, 0xa05ad0};
    return Rainbow[std::max(hole, 0) % 7];
}

void Crayon::noteSign(QPointF centre, double radius, int hole)
{
    const int octave = hole / 7 - 1;
    const QColor colour = noteColour(hole);
    const QColor ink = inkOn(hole);
    outline(0.1 * radius, colour.darker(135));
    dot(centre, radius, colour);
    outline(0);
    text(centre + QPointF(0, 0.14 * radius * octave), qRound(1.3 * radius), QString::number(hole % 7 + 1), ink);
    if (octave != 0)
        dot(centre - QPointF(0, 0.62 * radius * octave), 0.14 * radius, ink);
}
