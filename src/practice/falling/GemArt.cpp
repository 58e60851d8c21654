#include "practice/falling/GemArt.h"

#include "practice/falling/FallingRun.h"

#include <QPainter>
#include <QPainterPath>

namespace {
constexpr std::array<QColor, Diamond::Materials> GemColours{
    QColor(0xb4, 0x84, 0xff), QColor(0x3c, 0xc4, 0xf5), QColor(0xff, 0xb6, 0x2e), QColor(0xff, 0x6b, 0x8f),
    QColor(0x46, 0xdb, 0x96), QColor(0xff, 0x85, 0x45), QColor(0x8f, 0xa6, 0xff)};
constexpr QColor WhiteHot{0xff, 0xfb, 0xe8}, DullStone{0x62, 0x55, 0x68};

QColor blend(const QColor &from, const QColor &to, double part)
{
    const auto mix = [part](int a, int b) { return qRound(a + (b - a) * part); };
    return {mix(from.red(), to.red()), mix(from.green(), to.green()), mix(from.blue(), to.blue())};
}

QColor faded(QColor colour, double opacity)
{
    colour.setAlphaF(float(std::clamp(opacity, 0.0, 1.0)));
    return colour;
}

template <class Draw> QImage drawing(int width, int height, Draw draw)
{
    QImage image(std::max(1, width), std::max(1, height), QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    draw(painter);
    return image;
}

/// Six corners, clockwise from the upper tip.
QPolygonF stoneIn(const QRectF &box, double tip)
{
    const double middle = box.center().x();
    return QList<QPointF>{{middle, box.top()},    {box.right(), box.top() + tip},   {box.right(), box.bottom() - tip},
                          {middle, box.bottom()}, {box.left(), box.bottom() - tip}, {box.left(), box.top() + tip}};
}

void drawStar(QPainter &painter, QPointF middle, double radius, const QColor &colour)
{
    QPainterPath star(middle + QPointF(0, -radius));
    for (const QPointF point : {QPointF(1, 0), QPointF(0, 1), QPointF(-1, 0), QPointF(0, -1)})
        star.quadTo(middle, middle + radius * point);
    painter.fillPath(star, colour);
}

void drawGlow(QPainter &painter, const QRectF &stone, double reach, const QColor &colour, double strength)
{
    constexpr int Layers = 8;
    for (int layer = Layers; layer > 0; --layer) {
        const double out = reach * (1.3 * layer / Layers - 0.3), radius = std::min(stone.width(), stone.height()) / 2 + out;
        painter.setBrush(faded(colour, strength * (1.25 - double(layer) / Layers)));
        painter.drawRoundedRect(stone.adjusted(-out, -out, out, out), radius, radius);
    }
}
}

QColor GemArt::colourOf(int material) { return GemColours[material]; }

QColor GemArt::keyLight(int material, bool isHeld) { return blend(colourOf(material), Qt::white, isHeld ? 0 : 0.45); }

int GemArt::glowAround(int width) { return width / 2; }

QImage GemArt::diamond(int width, int length, int material, double turn)
{
    const int glow = glowAround(width);
    const QColor colour = turn < 0 ? blend(colourOf(material), DullStone, -turn) : blend(colourOf(material), WhiteHot, turn / 2);
    return drawing(width + 2 * glow, length + 2 * glow, [&](QPainter &painter) {
        const QRectF box(glow, glow, width, length);
        drawGlow(painter, box, glow, colourOf(material), 0.085 * (1 + turn));

        // Six facets around a flat table, lit from the upper left.
        const double tip = std::min(0.45 * width, 0.5 * length), bevel = 0.24 * std::min(width, length);
        const QPolygonF rim = stoneIn(box, tip);
        const QRectF inner = box.adjusted(0.24 * width, 1.25 * bevel, -0.24 * width, -1.25 * bevel);
        const QPolygonF table = stoneIn(inner, std::min(0.52 * tip, inner.height() / 2));
        painter.setBrush(colour);
        painter.drawPolygon(rim);
        const QColor facets[] = {blend(colour, Qt::white, 0.3),
                                 colour.darker(118),
                                 colour.darker(145),
                                 colour.darker(115),
                                 blend(colour, Qt::white, 0.28),
                                 blend(colour, Qt::white, 0.62)};
        for (int side = 0; side < 6; ++side) {
            painter.setBrush(facets[side]);
            painter.drawPolygon(QPolygonF({rim[side], rim[(side + 1) % 6], table[(side + 1) % 6], table[side]}));
        }
        QLinearGradient sheen(inner.topLeft(), inner.bottomLeft());
        sheen.setStops({{0, colour}, {0.55, blend(colour, Qt::white, 0.5 + 0.4 * turn)}, {1, colour}});
        painter.setBrush(sheen);
        painter.drawPolygon(table);
        drawStar(painter, table[5], 0.3 * std::min(width, length), faded(Qt::white, 1 + turn));
    });
}

QImage GemArt::spark(int size, int material, double age)
{
    size = qRound(size * (1 - 0.55 * age));
    return drawing(size, size, [&](QPainter &painter) {
        const double radius = size / 2.0, opacity = 1.6 * (1 - age);
        const QPointF middle(radius, radius);
        QRadialGradient halo(middle, radius);
        halo.setStops({{0, faded(colourOf(material), 0.5 * opacity)}, {1, faded(colourOf(material), 0)}});
        painter.fillRect(0, 0, size, size, halo);
        drawStar(painter, middle, radius, faded(blend(WhiteHot, colourOf(material), 0.6 * age), opacity));
    });
}

QImage GemArt::puff(int width, int material, double age)
{
    const int radius = qRound(width / 2.0 * (0.4 + 0.6 * std::sqrt(age)));
    return drawing(2 * radius, 2 * radius, [&](QPainter &painter) {
        const QColor colour = blend(colourOf(material), WhiteHot, 0.4);
        const double left = 1 - age;
        QRadialGradient arc(QPointF(radius, radius), radius);
        arc.setStops({{0, faded(WhiteHot, left * left)},
                      {0.62, faded(colour, 0.2 * left)},
                      {0.88, faded(colour, 0.85 * left)},
                      {1, faded(colour, 0)}});
        painter.fillRect(0, 0, 2 * radius, 2 * radius, arc);
        QLinearGradient upperHalf(0, 0.8 * radius, 0, 1.5 * radius);
        upperHalf.setStops({{0, Qt::white}, {1, Qt::transparent}});
        painter.setCompositionMode(QPainter::CompositionMode_DestinationIn);
        painter.fillRect(0, 0, 2 * radius, 2 * radius, upperHalf);
    });
}
