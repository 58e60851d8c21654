#pragma once
#include <QPainter>
#include <QPainterPath>

/// Draws in the style of the moles' world: flat colours within a round brown outline.
class Crayon {
public:
    static constexpr QRgb Outline = 0x4a2f22, Cream = 0xfffdf6, Gold = 0xffc93c, PaleInk = 0x786d62;

    /// The drawing's own `box` is stretched over `area`.
    Crayon(QPainter &painter, QSizeF area, QSizeF box);

    QPainter &painter() { return m_painter; }
    /// For the shapes that follow; width 0 for none.
    void outline(double width, QColor colour = Outline);

    void shape(const QPainterPath &path, const QBrush &fill);
    void oval(QPointF centre, double radiusX, double radiusY, const QBrush &fill);
    void dot(QPointF centre, double radius, const QBrush &fill) { oval(centre, radius, radius, fill); }
    void box(QRectF rect, double radius, const QBrush &fill);
    /// `inner` is the radius between the points.
    void star(QPointF centre, double radius, double inner, int points, const QBrush &fill);
    void line(QPointF from, QPointF to) { m_painter.drawLine(from, to); }
    /// A line that is drawn towards `bend` on its way.
    void curve(QPointF from, QPointF bend, QPointF to, const QBrush &fill = Qt::NoBrush);
    void text(QPointF centre, int size, const QString &words, QColor colour);

    /// "C3" to "B5".
    static QString keyName(int hole) { return QString("%1%2").arg("CDEFGAB"[hole % 7]).arg(3 + hole / 7); }
    /// Each of the seven notes has its colour, in every octave.
    static QColor noteColour(int hole);
    /// What can be read on that colour.
    static QColor inkOn(int hole) { return qGray(noteColour(hole).rgb()) > 170 ? Outline : Cream; }
    /// The sign that a hole and its key share: the note's number on its colour, with a dot below in the low octave and
    /// above in the high one.
    void noteSign(QPointF centre, double radius, int hole);

private:
    QPainter &m_painter;
};
