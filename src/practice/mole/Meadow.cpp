#include "practice/mole/Meadow.h"

#include "practice/mole/Crayon.h"

#include <random>

// y counts from the horizon, so the sky is above 0.
namespace {

void drawCloud(Crayon &crayon, QPointF at, double size)
{
    const QColor white(0xffffff);
    crayon.box({at + QPointF(-130, -10) * size, QSizeF(260, 60) * size}, 30 * size, white);
    crayon.dot(at + QPointF(-50, -8) * size, 46 * size, white);
    crayon.dot(at + QPointF(26, -18) * size, 62 * size, white);
}

void drawSun(Crayon &crayon, QPointF at)
{
    crayon.outline(12, 0xffdf7a);
    crayon.star(at, 112, 86, 12, QColor(0xffdf7a));
    crayon.outline(0);
    crayon.dot(at, 76, QColor(Crayon::Gold));
    for (const double side : {-1, 1}) {
        crayon.dot(at + QPointF(26 * side, -8), 7, QColor(0x9a5a12));
        crayon.oval(at + QPointF(46 * side, 12), 13, 9, QColor(0xff9d5c));
    }
    crayon.outline(6, 0x9a5a12);
    crayon.curve(at + QPointF(-18, 16), at + QPointF(0, 38), at + QPointF(18, 16));
    crayon.outline(0);
}

void drawSky(Crayon &crayon, double width, double height)
{
    QLinearGradient sky(0, -height, 0, 0);
    sky.setStops({{0, 0x9fdcf2}, {0.7, 0xdaf2f0}, {1, 0xfff3d0}});
    crayon.painter().fillRect(QRectF(-2, -height - 2, width + 4, height + 4), sky);
    drawSun(crayon, {0.74 * width, -std::min(0.64 * height, 530.0)});
    drawCloud(crayon, {0.09 * width, -0.5 * height}, 0.9);
    drawCloud(crayon, {0.29 * width, -0.7 * height}, 0.7);
    drawCloud(crayon, {0.92 * width, -0.52 * height}, 0.8);
}

void drawTree(Crayon &crayon, double x, double size)
{
    const auto at = [&](double dx, double dy) { return QPointF(x + dx * size, dy * size); };
    crayon.box({at(-11, -100), at(11, 4)}, 6, QColor(0x9a6438));
    for (const QPointF leaves : {at(-44, -118), at(44, -118), at(0, -112)})
        crayon.dot(leaves, 46 * size, QColor(0x4f9e4a));
    crayon.dot(at(0, -162), 58 * size, QColor(0x5fb053));
    for (const QPointF apple : {at(-48, -112), at(-12, -176), at(24, -140), at(54, -108)})
        crayon.dot(apple, 9 * size, QColor(0xf2654b));
}

void drawDistance(Crayon &crayon, double width)
{
    for (double x = -200; x < width; x += 1150)
        crayon.curve({x, 2}, {x + 480, -290}, {x + 960, 2}, QColor(0xbfe3a6));
    for (double x = -750; x < width; x += 1150)
        crayon.curve({x, 2}, {x + 520, -200}, {x + 1040, 2}, QColor(0x9fd484));
    for (const auto &[place, size] : {std::pair{0.04, 0.9}, {0.2, 0.7}, {0.62, 0.62}, {0.84, 0.72}, {0.97, 0.9}})
        drawTree(crayon, place * width, size);
}

void drawFence(Crayon &crayon, double width)
{
    crayon.painter().fillRect(QRectF(0, -38, width, 12), QColor(0xead7b0));
    crayon.painter().fillRect(QRectF(0, -14, width, 12), QColor(0xead7b0));
    for (double x = 14; x < width; x += 62)
        crayon.box({x, -58, 28, 76}, 13, QColor(0xfff6df));
}

void drawLawn(Crayon &crayon, double width, double height)
{
    constexpr double Stripe = 160;
    for (int i = 0; i * Stripe < height; ++i)
        crayon.painter().fillRect(QRectF(-2, i * Stripe, width + 4, Stripe + 2), QColor(i % 2 ? 0x8fcd5e : 0x99d467));
}

void drawFlower(Crayon &crayon, QPointF at, QColor petals)
{
    crayon.outline(0);
    for (int i = 0; i < 5; ++i)
        crayon.dot(at + QPointF(std::sin(i * 0.4 * M_PI), -std::cos(i * 0.4 * M_PI)) * 11, 8.5, petals);
    crayon.dot(at, 6.5, QColor(0xf7b52b));
}

void drawPlants(Crayon &crayon, double width, double height)
{
    constexpr QRgb Petals[] = {0xfffdf6, 0xffc4d3, 0xfffdf6, 0xfff0a0};
    std::minstd_rand random; // unseeded: the same meadow every time
    for (double y = 50; y < height; y += 170)
        for (double x = 0; x < width; x += 230) {
            const QPointF at{x + double(random() % 190), y + double(random() % 130)};
            if (random() % 3 == 0) {
                drawFlower(crayon, at, Petals[random() % std::size(Petals)]);
                continue;
            }
            crayon.outline(5, 0x6cb548);
            for (const double lean : {-1, 0, 1})
                crayon.line(at + QPointF(7 * lean, 0), at + QPointF(16 * lean, lean == 0 ? -26 : -18));
        }
}

}

void Meadow::paint(QPainter *painter)
{
    if (m_unit <= 0)
        return;
    const QSizeF box = size() / m_unit;
    const double sky = m_horizon / m_unit;
    Crayon crayon(*painter, size(), box);
    painter->translate(0, sky);
    drawSky(crayon, box.width(), sky);
    drawDistance(crayon, box.width());
    drawLawn(crayon, box.width(), box.height() - sky);
    drawFence(crayon, box.width());
    drawPlants(crayon, box.width(), box.height() - sky);
}
