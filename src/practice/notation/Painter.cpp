#include "Painter.h"

#include <QFile>
#include <QPainter>
#include <QPainterPath>
#include <QRawFont>
#include <cmath>

namespace notation {
namespace {

/// In staff spaces. Outlines keep their exact measures at any size, and need no font engine once they are read.
const QPainterPath &outlineOf(Glyph glyph)
{
    static const std::vector<QPainterPath> outlines = [] {
        constexpr qreal SpacePx = 250; // the font's own units: four spaces to the em
        QFile file(":/assets/fonts/bravura.otf");
        file.open(QIODevice::ReadOnly);
        const QRawFont font(file.readAll(), 4 * SpacePx, QFont::PreferNoHinting);
        std::vector<QPainterPath> all;
        for (int n = 0; n < int(Glyph::Count); ++n) {
            const quint32 index = font.glyphIndexesForString(QChar(metricsOf(Glyph(n)).code)).value(0);
            all.push_back(QTransform::fromScale(1 / SpacePx, 1 / SpacePx).map(font.pathForGlyph(index)));
            all.back().setFillRule(Qt::WindingFill);
        }
        return all;
    }();
    return outlines[size_t(glyph)];
}

class ShapePainter {
public:
    ShapePainter(QPainter &painter, const Frame &frame)
        : m_painter(painter), m_space(frame.spacePx), m_origin(frame.originPx), m_stemPx(wholePx(StemThickness))
    {
        // The top line's middle must be that of a pixel if it is an odd number of them thick.
        m_origin.ry() += std::fmod(wholePx(StaffLineThickness), 2) / 2;
    }

    void draw(const Shape &shape, const QColor &colour)
    {
        switch (shape.role) {
        case Shape::StaffLine:
        case Shape::BarLine:
        case Shape::LedgerLine:
        case Shape::Stem:
        case Shape::Rule: m_painter.fillRect(snapped(shape), colour); break;
        case Shape::Beam: drawBeam(shape, colour); break;
        case Shape::Stroke: drawStroke(shape, colour); break;
        case Shape::Dashes: drawDashes(shape, colour); break;
        case Shape::Tie:
        case Shape::Slur: drawCurve(shape, colour); break;
        case Shape::Text: drawText(shape, colour); break;
        default: drawGlyph(shape, colour);
        }
    }

private:
    QPointF toPx(Point point) const { return m_origin + QPointF(point.x, point.y) * m_space; }
    qreal wholePx(float length) const { return std::max(1.0, std::round(length * m_space - 0.01)); }
    /// The first pixel of a line. Halves go the same way on both sides of 0, so that tiles of a row agree.
    static qreal firstPx(qreal middle, qreal thickness) { return std::floor(middle - thickness / 2 + 0.51); }
    /// Of a stem whose exact left edge is at `x`.
    qreal stemLeftPx(float x) const { return firstPx(toPx({x + StemThickness / 2, 0}).x(), m_stemPx); }

    QRectF snapped(const Shape &shape) const
    {
        const Box &box = shape.box;
        const QPointF middle = toPx(box.centre()), from = toPx({box.left, box.top}), to = toPx({box.right, box.bottom});
        if (shape.role == Shape::Stem)
            return {stemLeftPx(box.left), from.y(), m_stemPx, to.y() - from.y()};
        if (shape.role == Shape::Rule) { // by the middles of its ends, so that two meet in a clean corner
            const qreal thickness = wholePx(RuleThickness), inset = RuleThickness / 2 * m_space;
            const QPointF first(firstPx(from.x() + inset, thickness), firstPx(from.y() + inset, thickness));
            const QPointF last(firstPx(to.x() - inset, thickness), firstPx(to.y() - inset, thickness));
            return withinReach({first, last + QPointF(thickness, thickness)});
        }
        if (shape.role == Shape::BarLine) { // rounded down sooner: at twice the staff lines' weight it looks heavy
            const qreal thickness = std::max(1.0, std::floor(box.width() * m_space + 0.2)), linePx = wholePx(StaffLineThickness);
            const qreal top = firstPx(from.y(), linePx), bottom = firstPx(to.y(), linePx) + linePx;
            return {firstPx(to.x(), 0) - thickness, top, thickness, bottom - top};
        }
        const qreal thickness = wholePx(box.height()), left = firstPx(from.x(), 0);
        return withinReach({left, firstPx(middle.y(), thickness), firstPx(to.x(), 0) - left, thickness});
    }

    /// The lines of an endless row are longer than QPainter can draw.
    QRectF withinReach(const QRectF &rect) const { return rect & QRectF(m_painter.viewport()); }

    void drawGlyph(const Shape &shape, const QColor &colour)
    {
        QPointF origin = toPx(shape.points[0]);
        QSizeF scale(shape.size * m_space, shape.size * m_space);
        if (shape.role == Shape::Flag)
            origin.setX(stemLeftPx(shape.points[0].x));
        if (shape.role == Shape::Brace) {
            const Box &glyph = metricsOf(shape.glyph).box;
            origin = toPx({shape.box.left, shape.box.bottom});
            scale = QSizeF(shape.box.width() / glyph.right, shape.box.height() / glyph.height()) * m_space;
        }
        QTransform transform(scale.width(), 0, 0, scale.height(), origin.x(), origin.y());
        if (shape.role == Shape::Wiggle)
            transform.rotate(-90);
        m_painter.fillPath(transform.map(outlineOf(shape.glyph)), colour);
    }

    void drawBeam(const Shape &shape, const QColor &colour)
    {
        const QPointF from(stemLeftPx(shape.points[0].x), toPx(shape.points[0]).y());
        const QPointF to(stemLeftPx(shape.points[1].x - StemThickness) + m_stemPx, toPx(shape.points[1]).y());
        const QPointF half(0, shape.size * m_space / 2);
        QPainterPath path;
        path.addPolygon(QPolygonF({from - half, to - half, to + half, from + half}));
        m_painter.fillPath(path, colour);
    }

    void drawStroke(const Shape &shape, const QColor &colour)
    {
        m_painter.setPen(QPen(colour, std::max(1.01, shape.size * m_space), Qt::SolidLine, Qt::RoundCap));
        m_painter.drawLine(toPx(shape.points[0]), toPx(shape.points[1]));
    }

    void drawDashes(const Shape &shape, const QColor &colour)
    {
        const Box &box = shape.box;
        const int count = std::max(1, int(std::round(box.width() + 0.5f)));
        const float step = box.width() / (float(count) - 0.5f);
        const int first = std::max(0, int(-toPx({box.left, 0}).x() / (step * m_space)));
        for (int n = first; n < count && toPx({box.left + float(n) * step, 0}).x() < m_painter.viewport().right(); ++n) {
            const float left = box.left + float(n) * step;
            m_painter.fillRect(snapped(Shape::rectangle(Shape::Rule, {left, box.top, left + step / 2, box.bottom})), colour);
        }
    }

    /// A crescent: thick in the middle, with fine blunt ends.
    void drawCurve(const Shape &shape, const QColor &colour)
    {
        const QPointF from = toPx(shape.points[0]), to = toPx(shape.points[3]);
        const QPointF along = (to - from) / std::max(1.0, QLineF(from, to).length()), across(-along.y(), along.x());
        const QPointF atEnd = across * std::max(0.35, CurveEndThickness * m_space / 2);
        const QPointF atControl = across * std::max(0.9, (shape.size - CurveEndThickness / 4) * m_space * 2 / 3);
        QPainterPath path(from + atEnd);
        path.cubicTo(toPx(shape.points[1]) + atControl, toPx(shape.points[2]) + atControl, to + atEnd);
        path.lineTo(to - atEnd);
        path.cubicTo(toPx(shape.points[2]) - atControl, toPx(shape.points[1]) - atControl, from - atEnd);
        m_painter.fillPath(path, colour);
    }

    void drawText(const Shape &shape, const QColor &colour)
    {
        constexpr int EmPx = 64;
        QFont font("Noto Serif CJK SC");
        font.setPixelSize(EmPx);
        font.setHintingPreference(QFont::PreferNoHinting);
        font.setBold(shape.style == Shape::Bold || shape.style == Shape::Plate);
        const QString text = QString::fromStdString(shape.text);
        QPainterPath path;
        path.setFillRule(Qt::WindingFill);
        path.addText(0, 0, font, text);
        const bool isSlanted =
            shape.style == Shape::Italic && std::ranges::none_of(text, [](QChar c) { return c.script() == QChar::Script_Han; });
        const qreal scale = shape.size * m_space / EmPx;
        const qreal narrowed = std::min(scale, shape.box.width() * m_space / std::max(1.0, path.controlPointRect().right()));
        const QPointF origin = toPx(shape.points[0]);
        const QTransform transform(narrowed, 0, isSlanted ? -0.2 * scale : 0, scale, origin.x(), origin.y());
        if (shape.style != Shape::Plate)
            return m_painter.fillPath(transform.map(path), colour);
        const QRectF box(toPx({shape.box.left, shape.box.top}), toPx({shape.box.right, shape.box.bottom}));
        QPainterPath plate;
        plate.addRoundedRect(box, box.height() / 2, box.height() / 2);
        m_painter.fillPath(plate, colour);
        path = transform.map(path);
        m_painter.fillPath(path.translated(box.center() - path.boundingRect().center()), Qt::white);
    }

    QPainter &m_painter;
    const qreal m_space;
    QPointF m_origin;
    const qreal m_stemPx;
};

}

void paint(QPainter &painter, std::span<const Shape> shapes, const Frame &frame,
           const std::function<QColor(const Shape &)> &colourOf)
{
    const QRectF area = QRectF(frame.visiblePx.translated(-frame.originPx)).adjusted(-2, -2, 2, 2);
    const Box visible = Box{float(area.left()), float(area.top()), float(area.right()), float(area.bottom())}
                            .scaled(float(1 / frame.spacePx))
                            .grown(0.4f, 0.4f);
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    ShapePainter shapePainter(painter, frame);
    for (const Shape &shape : shapes)
        if (shape.box.overlaps(visible))
            shapePainter.draw(shape, colourOf(shape));
    painter.restore();
}

QImage pictureOf(const Layout &layout, int spacePx)
{
    constexpr float Margin = 3, RowGap = 2;
    constexpr qreal LongestPx = 500'000, MostPixels = 8e7; // other programs refuse to open more
    float height = 2 * Margin - RowGap;
    for (const Row &row : layout.rows())
        height += std::ceil(row.frame().height()) + RowGap;
    const float width = layout.width() + 2 * Margin;
    qreal space = std::min({qreal(spacePx), LongestPx / height, 32000.0 / width, std::sqrt(MostPixels / width / height)});
    space = space >= 1 ? std::floor(space) : space;
    QImage picture(int(std::ceil(width * space)), int(std::ceil(height * space)), QImage::Format_Grayscale8);
    picture.fill(Qt::white);

    // Row by row, since QPainter doesn't reach beyond 32,767 pixels.
    qreal y = Margin;
    for (const Row &row : layout.rows()) {
        const int topPx = int((y - RowGap / 2) * space);
        y += std::ceil(row.frame().height()) + RowGap;
        QImage band(picture.width(), std::max(1, int((y - RowGap / 2) * space) - topPx), QImage::Format_RGB32);
        band.fill(Qt::white);
        QPainter painter(&band);
        const Frame frame{QPoint(int(Margin * space), int((RowGap / 2 - row.frame().top) * space)), space, band.rect()};
        std::vector<Shape> shapes = row.shapes;
        if (space < 5) // too small to read, and the slowest part of a huge score
            std::erase_if(shapes, [](const Shape &shape) { return shape.role == Shape::Text; });
        paint(painter, shapes, frame,
              [](const Shape &shape) { return QColor(shape.style == Shape::Faint ? Qt::darkGray : Qt::black); });
        painter.end();
        for (int line = 0; line < band.height() && topPx + line < picture.height(); ++line) {
            const auto *pixels = reinterpret_cast<const QRgb *>(band.constScanLine(line));
            std::transform(pixels, pixels + band.width(), picture.scanLine(topPx + line),
                           [](QRgb pixel) { return uchar(qGreen(pixel)); });
        }
    }
    return picture;
}

}
