#include "Shape.h"

#include <string_view>

namespace notation {
namespace {

/// An estimate, so that layout needs no font. The painter narrows a text that turns out wider.
float widthInEms(const std::string &text)
{
    float width = 0;
    for (const unsigned char byte : text) {
        if (byte >= 0xE0) // first byte of a Chinese character or a symbol
            width += 1;
        else if (byte >= 0x80)
            width += byte >= 0xC0 ? 0.6f : 0;
        else if (std::string_view(" .,:;'!()fijlt").find(char(byte)) != std::string_view::npos)
            width += 0.35f;
        else if (byte == 'm' || byte == 'w' || byte == 'M' || byte == 'W')
            width += 0.96f;
        else
            width += byte >= 'A' && byte <= 'Z' ? 0.72f : 0.59f;
    }
    return width;
}

}

Shape Shape::rectangle(Role role, Box box) { return {.role = role, .box = box}; }

Shape Shape::symbol(Role role, Glyph glyph, Point origin, float size)
{
    const Box box = metricsOf(glyph).box.scaled(size).moved(origin.x, origin.y);
    return {.role = role, .glyph = glyph, .size = size, .box = box, .points = {origin}};
}

Shape Shape::line(Role role, Point from, Point to, float thickness)
{
    const Box box = Box::around(from, to).grown(role == Beam ? 0 : thickness / 2, thickness / 2);
    return {.role = role, .size = thickness, .box = box, .points = {from, to}};
}

Shape Shape::curve(Role role, const std::array<Point, 4> &points, float thickness)
{
    Shape shape{.role = role, .size = thickness, .box = Box::around(points[0], points[3]), .points = points};
    for (int i = 1; i < 16; ++i) {
        const Point point = shape.pointAt(float(i) / 16);
        shape.box = shape.box.united(Box::around(point, point));
    }
    shape.box = shape.box.grown(CurveEndThickness, thickness / 2);
    return shape;
}

Shape Shape::label(std::string text, Point origin, float size, Style style)
{
    const bool isNumber = text.find_first_not_of("0123456789.,= ") == std::string::npos;
    const float width = widthInEms(text) * (style == Bold || style == Plate ? 1.07f : 1) + (style == Italic ? 0.1f : 0);
    Box box{0, isNumber ? -0.76f : -0.86f, width, isNumber ? 0.04f : 0.26f};
    if (style == Plate)
        box = box.grown(std::max(0.2f, (box.height() + 0.4f - width) / 2), 0.2f);
    box = box.scaled(size).moved(origin.x, origin.y);
    return {.role = Text, .style = style, .size = size, .box = box, .points = {origin}, .text = std::move(text)};
}

void Shape::moveBy(float dx, float dy)
{
    box = box.moved(dx, dy);
    for (Point &point : points)
        point = {point.x + dx, point.y + dy};
}

Point Shape::pointAt(float t) const
{
    const float s = 1 - t;
    const float weights[] = {s * s * s, 3 * s * s * t, 3 * s * t * t, t * t * t};
    Point sum = points[0];
    for (int i = 1; i < 4; ++i)
        sum = {sum.x + weights[i] * (points[i].x - points[0].x), sum.y + weights[i] * (points[i].y - points[0].y)};
    return sum;
}

Box boxOf(std::span<const Shape> shapes)
{
    Box box = shapes.front().box;
    for (const Shape &shape : shapes)
        box = box.united(shape.box);
    return box;
}

void moveBy(std::span<Shape> shapes, float dx, float dy)
{
    for (Shape &shape : shapes)
        shape.moveBy(dx, dy);
}

Shapes digits(Shape::Role role, Glyph zero, int number, float size)
{
    Shapes shapes;
    float x = 0;
    for (const char digit : std::to_string(std::clamp(number, 0, 999))) {
        const Glyph glyph = zero + (digit - '0');
        shapes.push_back(Shape::symbol(role, glyph, {x, 0}, size));
        x += metricsOf(glyph).advance * size;
    }
    return shapes;
}

}
