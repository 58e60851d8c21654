#pragma once
#include <QImage>
#include <QPainter>

#include <functional>
#include <map>

namespace artwork {

// The colours of the app's theme, and a few for figures.
inline const QColor Paper("#f6efe1"), White("#fffdf9"), Ink("#2a2421"), SoftInk("#5f554c"), Line("#cfc3ae");
inline const QColor Accent("#bb4614"), Orange("#e8944a"), Teal("#3f8a84"), Skin("#f2c9a2"), SkinEdge("#c08a5e");

using Path = QList<QPointF>;

/// A picture being drawn with a few plain shapes.
class Sketch {
public:
    enum Face { Sans, Bold, Serif };

    /// `size` is in drawing units, each `scale` pixels large.
    Sketch(QSize size, const QColor &ground, double scale = 1);

    QPainter &painter() { return m_painter; }
    void line(const Path &points, double width, const QColor &color, Qt::PenStyle style = Qt::SolidLine);
    void disc(QPointF middle, double radius, const QColor &color);
    void box(const QRectF &place, const QColor &color, double radius = 0);
    void frame(const QRectF &place, double width, const QColor &color);
    void shape(const Path &corners, const QColor &color);
    void text(QPointF middle, int size, const QColor &color, const QString &words, Face face = Sans);
    /// A symbol of the music font by its SMuFL code, for a staff whose lines are `space` apart.
    void symbol(QPointF origin, double space, char16_t code, const QColor &color = Ink);
    /// The keys from `low` to `high` (1 to 88, both white). `colorOf` gives an invalid colour for a key that isn't marked.
    /// Returns each key's place.
    std::map<int, QRectF> keyboard(const QRectF &place, int low, int high, const std::function<QColor(int key)> &colorOf);

    /// Ends the drawing.
    QImage finish();
    void save(const QString &file);

private:
    QImage m_image;
    QPainter m_painter;
};

}
