#pragma once
#include <algorithm>

namespace notation {

struct Point {
    float x = 0, y = 0;
};

/// Directions on the page, as factors of y.
constexpr int Above = -1, Below = 1;

struct Box {
    float left = 0, top = 0, right = 0, bottom = 0;

    static Box around(Point a, Point b)
    {
        return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
    }

    float width() const { return right - left; }
    float height() const { return bottom - top; }
    Point centre() const { return {(left + right) / 2, (top + bottom) / 2}; }
    float edge(int side) const { return side == Above ? top : bottom; }
    Box moved(float dx, float dy) const { return {left + dx, top + dy, right + dx, bottom + dy}; }
    Box grown(float dx, float dy) const { return {left - dx, top - dy, right + dx, bottom + dy}; }
    Box scaled(float factor) const { return {left * factor, top * factor, right * factor, bottom * factor}; }
    Box united(const Box &other) const
    {
        return {std::min(left, other.left), std::min(top, other.top), std::max(right, other.right),
                std::max(bottom, other.bottom)};
    }
    bool sharesHeight(const Box &other) const { return top < other.bottom && other.top < bottom; }
    bool overlaps(const Box &other) const { return left < other.right && other.left < right && sharesHeight(other); }
};

/// Of two heights the one further to `side`.
inline float outer(int side, float a, float b) { return side == Above ? std::min(a, b) : std::max(a, b); }

}
