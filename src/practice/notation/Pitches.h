#pragma once
// From pitches and values to lines and symbols. A `line` counts half spaces down from the top line of a staff.
#include "Shape.h"
#include "practice/score/Score.h"

namespace notation {

constexpr int UpperStaff = 0, LowerStaff = 1;
constexpr int MiddleLine = 4, BottomLine = 8;

inline int staffOf(bool isUp) { return isUp ? UpperStaff : LowerStaff; }
inline Shape::Hand handOf(int staff) { return staff == UpperStaff ? Shape::Right : Shape::Left; }
inline bool isOnLine(int line) { return line % 2 == 0; }
inline int flagsOf(score::NoteType type) { return std::max(0, int(type) - int(score::NoteType::Quarter)); }

/// `step` counts lines and spaces above middle C. No key is further out than the result's limits under an ordinary clef.
int lineOf(int step, const score::Clef &clef);
/// Of a note, or of a rest whose height the file gives.
int lineOf(const score::Score &score, const score::noteAttribute &note);
/// The semitones that a key signature adds to a step.
int alterInKey(int fifths, int step);

Glyph headGlyph(score::NoteType type);
Glyph restGlyph(score::NoteType type);
Glyph flagGlyph(score::NoteType type, bool isStemUp);
Glyph accidentalGlyph(score::Accidental accidental);

/// The usual length of a stem from the nearest head, at full size.
float stemLength(score::NoteType type);
/// The flag of a stem whose left edge ends at `tip`.
Shape flagAt(Point tip, score::NoteType type, bool isStemUp, float size);
Shape ledgerLine(float left, float right, float y, float size = 1);

}
