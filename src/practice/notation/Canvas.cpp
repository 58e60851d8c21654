/*
 * Keeps the shapes of a row together with a skyline of their ink, stored in narrow vertical strips
 * as how far it goes outwards on each side of each staff. Adding a shape enters its box into the
 * strips it covers; stacking asks the strips how far a group must move, moves it and adds it in
 * turn. So whatever is added first is what later groups give way to, and the order of the calls
 * shapes the row. The y axis points down, and reaches upwards are stored negated so that larger is
 * further out on both sides.
 */
#include "Canvas.h"

#include <cmath>

namespace notation {
namespace {

constexpr float StripWidth = 0.25f, NoInk = -1000;
constexpr float FurthestFromStaff = 20, InkBetweenStaves = 0.7f;
constexpr Box NumberStrip{0, -2.4f, 0, -0.6f};

}

Canvas::Canvas(float width, float lowerStaffY)
    : m_width(width), m_lowerStaffY(lowerStaffY), m_strips(size_t(width / StripWidth) + 2, {{{{NoInk, NoInk}, {NoInk, NoInk}}}})
{}

std::pair<size_t, size_t> Canvas::stripsOf(float left, float right) const
{
    // The clamp comes before the cast because a negative float cannot become a size_t, and it puts
    // ink beyond either end of the row into the outermost strips. From 1.0 to 1.6 gives the strips
    // 4 to 6 and an end of 7.
    const auto stripAt = [&](float x) { return size_t(std::clamp(x / StripWidth, 0.0f, float(m_strips.size() - 2))); };
    return {stripAt(left), stripAt(std::max(left, right)) + 1};
}

std::span<const Canvas::Strip> Canvas::between(float left, float right) const
{
    const auto [first, end] = stripsOf(left, right);
    return std::span(m_strips).subspan(first, end - first);
}

void Canvas::occupy(const Box &box, int staff)
{
    const bool blocksNumber = box.sharesHeight(NumberStrip);
    for (auto [n, end] = stripsOf(box.left, box.right); n < end; ++n) {
        Strip &strip = m_strips[n];
        strip.blocksNumber |= blocksNumber;
        if (staff == Bridge)
            strip.isBridged = true;
        // What a bridge has beyond the outer lines counts as that staff's.
        if (staff != Bridge || box.top < 0) {
            // A bridge is neither staff, so it counts as the upper one here and as the lower one
            // further down.
            float &above = strip.reach[staff == LowerStaff][0];
            above = std::max(above, -box.top);
        }
        if (staff != Bridge || box.bottom > m_lowerStaffY + StaffHeight) {
            float &below = strip.reach[staff != UpperStaff][1];
            below = std::max(below, box.bottom);
        }
    }
}

void Canvas::add(Shape shape, int staff)
{
    const bool isCurve = shape.role == Shape::Tie || shape.role == Shape::Slur;
    if (isCurve || shape.role == Shape::Beam) { // in pieces, since its box is mostly empty
        const int pieces = std::clamp(int(shape.box.width() * 1.5f), 2, 96);
        const Point start = shape.points[0], end = shape.points[1];
        Point from = start;
        for (int n = 1; n <= pieces; ++n) {
            const float t = float(n) / float(pieces);
            const Point to = isCurve ? shape.pointAt(t) : Point{std::lerp(start.x, end.x, t), std::lerp(start.y, end.y, t)};
            occupy(Box::around(from, to).grown(0, shape.size / 2), staff);
            from = to;
        }
    } else {
        occupy(shape.box, staff);
    }
    m_shapes.push_back(std::move(shape));
}

float Canvas::inkReach(int staff, int side, float left, float right) const
{
    float reach = NoInk;
    for (const Strip &strip : between(left, right))
        reach = std::max(reach, strip.reach[staff][side == Below]);
    return float(side) * reach;
}

float Canvas::moveToClear(std::span<const Shape> shapes, int staff, int side, float gap, float leastFromStaff) const
{
    const float staffLimit = edgeOf(staff, side) + float(side) * std::max(gap, leastFromStaff);
    float move = float(side) * NoInk;
    for (const Shape &shape : shapes) {
        const float inkLimit = inkReach(staff, side, shape.box.left - 0.1f, shape.box.right + 0.1f) + float(side) * gap;
        // Above a staff at 0, with a gap of 0.5 and ink up to -3, a shape whose lower edge is at 0
        // has to move by -3.5. The shape that needs the most decides for the group.
        move = outer(side, move, outer(side, staffLimit, inkLimit) - shape.box.edge(-side));
    }
    return move;
}

std::optional<float> Canvas::stack(std::span<Shape> shapes, int staff, int side, float gap, float leastFromStaff)
{
    if (shapes.empty())
        return {};
    const float move = moveToClear(shapes, staff, side, gap, leastFromStaff);
    if (std::abs(boxOf(shapes).edge(side) + move - edgeOf(staff, side)) > FurthestFromStaff)
        return {};
    moveBy(shapes, 0, move);
    for (Shape &shape : shapes)
        add(shape, staff);
    return move;
}

void Canvas::keepWithin(std::span<Shape> shapes) const
{
    const Box box = boxOf(shapes);
    // The left edge wins if the group is wider than the row.
    moveBy(shapes, std::max(-box.left, std::min(0.0f, m_width - box.right)), 0);
}

bool Canvas::isBridged(float left, float right) const { return std::ranges::any_of(between(left, right), &Strip::isBridged); }

bool Canvas::hasRoomForNumber(float left, float right) const
{
    return std::ranges::none_of(between(left, right), &Strip::blocksNumber);
}

float Canvas::neededLowerStaffY() const
{
    float overlap = NoInk;
    for (size_t n = 0; n < m_strips.size(); ++n) {
        const float upper = std::max(StaffHeight, m_strips[n].reach[UpperStaff][1]);
        for (size_t near = n > 0 ? n - 1 : 0; near < std::min(n + 2, m_strips.size()); ++near)
            overlap = std::max(overlap, upper + std::max(-m_lowerStaffY, m_strips[near].reach[LowerStaff][0]));
    }
    // Ink of the upper staff down to 6 and of the lower one from 9, with that staff at 12, overlap
    // by -3 and give 9.7: the staves may also move together.
    return std::max(m_wantedLowerStaffY, m_lowerStaffY + overlap + InkBetweenStaves);
}

}
