#include "Pitches.h"

#include "practice/score/Pitch.h"

namespace notation {
using score::Accidental;
using score::NoteType;

int lineOf(int step, const score::Clef &clef)
{
    const int clefStep = (clef.sign == 'G' ? 4 : clef.sign == 'F' ? -4 : 0) + 7 * clef.octaveChange;
    return std::clamp(2 * (5 - clef.line) + clefStep - step, -30, 38);
}

int lineOf(const score::Score &score, const score::noteAttribute &note)
{
    return lineOf(note.printedStep(), score.measures[note.measure].clefAt(note.isUp, note.sumDuration));
}

int alterInKey(int fifths, int step) { return score::fifthsTofifth(fifths)[(step % 7 + 7) % 7]; }

Glyph headGlyph(NoteType type) { return Glyph::NoteheadDoubleWhole + (int(std::min(type, NoteType::Quarter)) + 1); }

Glyph restGlyph(NoteType type) { return Glyph::RestWhole + int(type); }

Glyph flagGlyph(NoteType type, bool isStemUp) { return Glyph::Flag8thUp + (2 * (flagsOf(type) - 1) + (isStemUp ? 0 : 1)); }

Glyph accidentalGlyph(Accidental accidental)
{
    switch (accidental) {
    case Accidental::Sharp: return Glyph::AccidentalSharp;
    case Accidental::Flat: return Glyph::AccidentalFlat;
    case Accidental::DoubleSharp: return Glyph::AccidentalDoubleSharp;
    case Accidental::DoubleFlat: return Glyph::AccidentalDoubleFlat;
    default: return Glyph::AccidentalNatural;
    }
}

float stemLength(NoteType type) { return 3.5f + (flagsOf(type) > 2 ? stemBeyondFlag(flagGlyph(type, false)) : 0); }

Shape flagAt(Point tip, NoteType type, bool isStemUp, float size)
{
    const Glyph flag = flagGlyph(type, isStemUp);
    return Shape::symbol(Shape::Flag, flag, {tip.x, tip.y + (isStemUp ? size : -size) * stemBeyondFlag(flag)}, size);
}

Shape ledgerLine(float left, float right, float y, float size)
{
    return Shape::rectangle(Shape::LedgerLine, Box{left, y, right, y}.grown(LedgerOverhang * size, LedgerThickness / 2));
}

}
