#pragma once
// Which measures go into which row, and how far each row is stretched.
#include "Music.h"

namespace notation {

/// The staves begin here; the brace stands before them.
constexpr float StavesLeft = 1.6f;

/// A measure, or a piece of one that is too long for a row.
struct Slice {
    int measure = 0;
    int firstColumn = 0, endColumn = 0;
    double start = 0, end = 0; ///< positions
    bool startsMeasure = true, endsMeasure = true;
    std::array<float, 2> lead{};    ///< from the signs at its start to its first column: within a row, and at its start
    std::array<float, 2> opening{}; ///< width of those signs, likewise
    std::array<float, 2> closing{}; ///< of those at its end: within a row, and at its end
};

struct RowPlan {
    std::vector<Slice> slices;
    float stretch = 1; ///< factor of the natural gaps
    float squeeze = 1; ///< factor of all gaps; below 1 only where a single column is wider than the row

    bool isEndless = false;

    float gapAfter(const Column &column) const { return squeeze * std::max(column.leastGap, column.naturalGap * stretch); }
    int firstColumn() const { return slices.front().firstColumn; }
    int endColumn() const { return slices.back().endColumn; }
};

/// One endless row for a `width` of 0.
std::vector<RowPlan> breakRows(const Music &music, float width);

}
