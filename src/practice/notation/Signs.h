#pragma once
// Clefs, signatures, bar lines and dynamics as shapes.
#include "Pitches.h"

namespace notation {

/// Signs written from left to right, from x = 0. The same run is made to measure it and to draw it.
class SignRun {
public:
    /// With a `lowerStaffY` of 0 the y of each shape counts within its own staff.
    explicit SignRun(float lowerStaffY = 0) : m_lowerStaffY(lowerStaffY) {}

    /// What stands before the notes that begin at `sumDuration` of a measure.
    void open(const score::Score &score, int measure, double sumDuration, bool startsRow);
    /// What follows the last notes of a measure: at a row's end with a warning of the next row's signatures.
    void close(const score::Score &score, int measure, bool endsRow);
    /// The changes of clef and key at a point within a measure.
    void change(const score::Measure &measure, double sumDuration);

    float width() const { return m_x; }
    /// Each has its staff in `hand`, but for bar lines.
    Shapes &shapes() { return m_shapes; }

private:
    using Clefs = std::array<score::Clef, 2>;

    void add(Shape shape, int staff);
    void addClef(const score::Clef &clef, int staff, float size);
    void addClefChanges(const Clefs &before, const Clefs &now);
    void addKey(const Clefs &clefs, int before, int fifths);
    void addTime(const score::Measure &measure);
    void addChangedSignatures(const score::Measure &before, const score::Measure &measure);
    void addBar(float thickness);
    void addDashedBar();
    void addRepeatDots();

    float m_lowerStaffY;
    float m_x = 0;
    Shapes m_shapes;
};

/// Letters such as "mf", centred on x = 0 with the middle of their small letters on y = 0. Empty if they are no dynamic.
Shapes dynamicShapes(const std::string &letters);

}
