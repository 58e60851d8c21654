#pragma once
// The music symbols in use and their measures, from the metadata of the font Bravura. Lengths are staff spaces, y down.
#include "Box.h"

#include <cstdint>

namespace notation {

/// Named as in the SMuFL standard. Runs such as digits, flags and rests are in order, for `operator+`.
enum class Glyph : uint8_t {
    // clang-format off
    Brace, RepeatDot, Segno, Coda, GClef, GClef8vb, GClef8va, CClef, FClef, FClef8vb, FClef8va, TimeSig0, TimeSig1, TimeSig2,
    TimeSig3, TimeSig4, TimeSig5, TimeSig6, TimeSig7, TimeSig8, TimeSig9, TimeSigCommon, TimeSigCutCommon,
    NoteheadDoubleWhole, NoteheadWhole, NoteheadHalf, NoteheadBlack, AugmentationDot, Flag8thUp, Flag8thDown, Flag16thUp,
    Flag16thDown, Flag32ndUp, Flag32ndDown, Flag64thUp, Flag64thDown, Flag128thUp, Flag128thDown, Flag256thUp, Flag256thDown,
    AccidentalFlat, AccidentalNatural, AccidentalSharp, AccidentalDoubleSharp, AccidentalDoubleFlat, ArticAccentAbove,
    ArticAccentBelow, ArticStaccatoAbove, ArticStaccatoBelow, ArticTenutoAbove, ArticTenutoBelow, ArticStaccatissimoAbove,
    ArticStaccatissimoBelow, ArticMarcatoAbove, ArticMarcatoBelow, FermataAbove, FermataBelow, RestDoubleWhole, RestWhole,
    RestHalf, RestQuarter, Rest8th, Rest16th, Rest32nd, Rest64th, Rest128th, Rest256th, OttavaAlta, QuindicesimaAlta,
    OttavaBassaVb, QuindicesimaBassaMb, DynamicPiano, DynamicMezzo, DynamicForte, DynamicRinforzando, DynamicSforzando,
    DynamicZ, DynamicNiente, OrnamentTrill, OrnamentTurn, OrnamentShortTrill, OrnamentMordent, KeyboardPedalPed, Tuplet0,
    Tuplet1, Tuplet2, Tuplet3, Tuplet4, Tuplet5, Tuplet6, Tuplet7, Tuplet8, Tuplet9, WiggleArpeggiatoUp, MetNoteWhole,
    MetNoteHalfUp, MetNoteQuarterUp, MetNote8thUp, MetNote16thUp, Fingering0, Fingering1, Fingering2, Fingering3, Fingering4,
    Fingering5, Count
    // clang-format on
};
constexpr Glyph operator+(Glyph first, int offset) { return Glyph(int(first) + offset); }

struct GlyphMetrics {
    char16_t code;
    float advance;
    Box box; ///< around its origin
};
const GlyphMetrics &metricsOf(Glyph glyph);
inline float widthOf(Glyph glyph) { return metricsOf(glyph).box.right; }

/// How far beyond a flag's origin its stem ends.
float stemBeyondFlag(Glyph flag);

constexpr float StaffHeight = 4;
constexpr float StaffLineThickness = 0.11f; // the font's 0.13 is heavier than the stems once both are whole pixels
constexpr float StemThickness = 0.12f;
constexpr float StemAnchorY = 0.168f; ///< a stem meets its head this far from the head's middle
constexpr float LedgerThickness = 0.16f, LedgerOverhang = 0.33f;
constexpr float BeamThickness = 0.5f, BeamDistance = 0.75f;
constexpr float ThinBarThickness = 0.16f, ThickBarThickness = 0.5f, BarSeparation = 0.4f;
constexpr float CurveThickness = 0.22f, CurveEndThickness = 0.07f;
constexpr float RuleThickness = 0.12f;
constexpr float DotStep = 0.65f;
constexpr float SmallNoteSize = 0.66f, ClefChangeSize = 0.75f;

}
