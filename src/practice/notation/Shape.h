#pragma once
// What a row of music is drawn from. All lengths are staff spaces (the distance of two staff lines); y grows downwards.
#include "Glyphs.h"

#include <array>
#include <span>
#include <string>
#include <vector>

namespace notation {

struct Shape {
    /// What it means. That also decides how it is drawn.
    enum Role : uint8_t {
        // Filled rectangles, `box`.
        StaffLine,
        BarLine,
        LedgerLine,
        Stem,
        Rule, ///< straight part of a bracket or of a pedal line
        // `glyph` with its origin at `points[0]`, enlarged by `size`.
        Head,
        Rest,
        Flag,
        Dot,
        Accidental,
        Signature, ///< clef, key or time signature
        Mark,      ///< articulation, fingering, dynamic, tuplet number and the like
        Brace,     ///< stretched to fill `box`
        Wiggle,    ///< turned a quarter to the left: a piece of an arpeggio sign
        // The others.
        Beam,   ///< from `points[0]` to `points[1]` along its middle, `size` high
        Stroke, ///< a line from `points[0]` to `points[1]`, `size` thick
        Dashes, ///< the same, dashed
        Tie,    ///< a cubic curve through `points`, `size` thick in its middle
        Slur,
        Text, ///< `text` on a baseline from `points[0]`, `size` to the em, no wider than `box`
    };
    enum Style : uint8_t { Plain, Italic, Bold, Faint, Plate }; ///< on a plate, a text is light on its colour
    /// The hand that it belongs to and is dimmed with.
    enum Hand : uint8_t { Neither, Right, Left };

    Role role = Rule;
    Style style = Plain;
    Hand hand = Neither;
    Glyph glyph{};
    int note = -1; ///< the note in `Score::notes` whose colour it takes
    float size = 1;
    Box box; ///< holds all of its ink
    std::array<Point, 4> points{};
    std::string text; ///< UTF-8

    static Shape rectangle(Role role, Box box);
    static Shape symbol(Role role, Glyph glyph, Point origin, float size = 1);
    static Shape line(Role role, Point from, Point to, float thickness);
    static Shape curve(Role role, const std::array<Point, 4> &points, float thickness);
    static Shape label(std::string text, Point origin, float size, Style style = Plain);

    void moveBy(float dx, float dy);
    /// The point of a curve at `t` from 0 to 1.
    Point pointAt(float t) const;
};

using Shapes = std::vector<Shape>;

/// Holds all of them, of which there must be one at least.
Box boxOf(std::span<const Shape> shapes);
void moveBy(std::span<Shape> shapes, float dx, float dy);
/// A number in the digits that begin with `zero`, from x = 0 on the baseline y = 0.
Shapes digits(Shape::Role role, Glyph zero, int number, float size = 1);

}
