/*
 * Paints shapes, words and music symbols onto an image held in memory. One painter stays open on
 * that image from the constructor until finish(), so finish() or save(), which calls it, has to
 * come last. Each shape sets the pen, brush or font it uses, so none depends on what was drawn
 * before.
 */
#include "Sketch.h"

#include "peers/demovideo/Film.h"

namespace artwork {

// The image has size * scale pixels, and the painter is scaled alike, so callers keep to drawing
// units. The fill is needed because a new QImage holds undefined pixels.
Sketch::Sketch(QSize size, const QColor &ground, double scale) : m_image(size * scale, QImage::Format_RGB32)
{
    m_image.fill(ground);
    m_painter.begin(&m_image);
    m_painter.setRenderHint(QPainter::Antialiasing);
    m_painter.scale(scale, scale);
}

// The round caps reach half the width beyond both ends.
void Sketch::line(const Path &points, double width, const QColor &color, Qt::PenStyle style)
{
    m_painter.setPen(QPen(color, width, style, Qt::RoundCap, Qt::RoundJoin));
    m_painter.drawPolyline(QPolygonF(points));
}

// A square whose corners are rounded by half its side is a circle.
void Sketch::disc(QPointF middle, double radius, const QColor &color)
{
    box({middle - QPointF(radius, radius), QSizeF(2 * radius, 2 * radius)}, color, radius);
}

void Sketch::box(const QRectF &place, const QColor &color, double radius)
{
    m_painter.setPen(Qt::NoPen);
    m_painter.setBrush(color);
    m_painter.drawRoundedRect(place, radius, radius);
}

// A polygon made from a rectangle repeats its first corner, which closes the line.
void Sketch::frame(const QRectF &place, double width, const QColor &color) { line(QPolygonF(place), width, color); }

void Sketch::shape(const Path &corners, const QColor &color)
{
    m_painter.setPen(Qt::NoPen);
    m_painter.setBrush(color);
    m_painter.drawPolygon(QPolygonF(corners));
}

// Any face but Sans is bold, Serif included.
void Sketch::text(QPointF middle, int size, const QColor &color, const QString &words, Face face)
{
    QFont font(face == Serif ? "Noto Serif CJK SC" : "Noto Sans CJK SC");
    font.setPixelSize(size);
    font.setBold(face != Sans);
    font.setStyleStrategy(QFont::NoSubpixelAntialias);
    m_painter.setFont(font);
    m_painter.setPen(color);
    // An empty rectangle with centring and no clipping puts the middle of the words on the point,
    // raised by 4% of their size.
    m_painter.drawText(QRectF(middle - QPointF(0, 0.04 * size), QSizeF()), Qt::AlignCenter | Qt::TextDontClip, words);
}

void Sketch::symbol(QPointF origin, double space, char16_t code, const QColor &color)
{
    QFont font("Bravura");
    // In SMuFL fonts four staff spaces make up the font size.
    font.setPixelSize(qRound(4 * space));
    font.setStyleStrategy(QFont::NoSubpixelAntialias);
    m_painter.setFont(font);
    m_painter.setPen(color);
    m_painter.drawText(origin, QString(QChar(code)));
}

// White keys share the width evenly, and a black key straddles the border between two. `low` has
// to be white, or the first key would stick out on the left.
std::map<int, QRectF> Sketch::keyboard(const QRectF &place, int low, int high, const std::function<QColor(int key)> &colorOf)
{
    int whites = 0;
    for (int key = low; key <= high; ++key)
        whites += !film::isBlack(key);
    const double width = place.width() / whites;
    std::map<int, QRectF> keys;
    QRectF white(place.topLeft(), QSizeF(width, place.height()));
    for (int key = low; key <= high; ++key) {
        if (film::isBlack(key)) {
            keys[key] = {white.left() - 0.3 * width, white.top(), 0.6 * width, 0.6 * white.height()};
        } else {
            keys[key] = white;
            white.translate(width, 0);
        }
    }
    // Black keys go last, as they overlap the white ones.
    for (bool black : {false, true})
        for (const auto &[key, rect] : keys)
            if (film::isBlack(key) == black) {
                const QColor mark = colorOf(key);
                box(rect, mark.isValid() ? mark : black ? Ink : White);
                // Thinner on narrow keys: about 1.2 when 88 keys share 880 units.
                frame(rect, std::min(2.0, width / 14), Ink);
            }
    return keys;
}

QImage Sketch::finish()
{
    // The painter must let go of the image before it is handed out.
    m_painter.end();
    return m_image;
}

void Sketch::save(const QString &file)
{
    // For PNG, 0 means the strongest compression, without loss.
    if (!finish().save(file, nullptr, file.endsWith(".jpg") ? 88 : 0))
        throw std::runtime_error("can't write " + file.toStdString());
}

}
