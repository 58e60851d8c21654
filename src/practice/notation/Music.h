#pragma once
// A score prepared for engraving: all that is decided before the width of the rows is known.
#include "Pitches.h"

#include <tuple>

namespace notation {
using score::None;

/// Its x count from the chord's column.
struct Head {
    int note = 0;
    int staff = UpperStaff, line = 0;
    float x = 0;              ///< left edge
    bool isDisplaced = false; ///< on the far side of the stem, since it is a second from its neighbour
    score::Accidental accidental = score::Accidental::None;
    float accidentalX = 0;
    std::optional<int> dotLine;

    float y() const { return float(line) / 2; } ///< within its staff
};

/// The heads on one stem, or a rest.
struct Chord {
    int note = 0; ///< its first
    int measure = 0, voice = 0, column = 0;
    int staff = UpperStaff;
    double position = 0, duration = 0;
    std::vector<Head> heads; ///< from the top down, never empty; a rest has one for its place
    score::NoteType type = score::NoteType::Quarter;
    int dots = 0;
    uint16_t marks = 0;
    float size = 1;
    bool isRest = false, isMeasureRest = false, isGrace = false, isSlashed = false, isHidden = false;
    bool hasStem = false, isStemUp = true;
    bool hasFingering = false;
    bool endsSlur = false; ///< a slur begins or ends on it
    int lean = 0;          ///< `Above` or `Below` while it shares its staff with another voice: where its marks belong
    int beam = None;       ///< in `Music::beams`
    float x = 0;           ///< left edge of the heads that are not displaced, from its column
    float dotX = 0, arpeggioX = 0;

    int stemSide() const { return isStemUp ? Above : Below; }
    const Head &outerHead(int side) const { return side == Above ? heads.front() : heads.back(); }
    bool spansStaves() const { return heads.front().staff != heads.back().staff; }
    Glyph glyph() const { return isRest ? restGlyph(type) : headGlyph(type); }
    float headWidth() const { return widthOf(glyph()) * size; }
    /// Of the stem's middle, from its column.
    float stemX() const { return isStemUp ? x + headWidth() - StemThickness / 2 : x + StemThickness / 2; }
    bool hasFlag() const { return hasStem && beam == None && flagsOf(type) > 0; }
    float flagRight() const { return flagAt({stemX() - StemThickness / 2, 0}, type, isStemUp, size).box.right; }
};

struct BeamGroup {
    std::vector<int> chords; ///< two or more, in order of time, without rests
    bool crossesStaves = false;
};

/// What stands above one another. Its x is the left edge of its ordinary heads.
struct Column {
    enum Kind : uint8_t { Signs, Graces, Notes }; // in the order that they take at one position
    /// The two staves, and the dynamics, which must not run into one another either.
    static constexpr int Lanes = 3, DynamicsLane = 2;

    Kind kind = Notes;
    int measure = 0;
    double position = 0;
    std::vector<int> chords;
    Shapes signs;                             ///< a change of clef or key within the measure; y within the staff of `hand`
    std::array<float, Lanes> left{}, right{}; ///< how far its ink reaches from its x
    std::array<bool, Lanes> uses{};
    float leastGap = 0, naturalGap = 0; ///< to the next column or the bar line

    void reach(int lane, float from, float to);
};

struct Music {
    explicit Music(const score::Score &score);

    const score::Score &score;
    std::vector<Chord> chords;
    std::vector<int> chordOfNote;
    std::vector<BeamGroup> beams;
    std::vector<Column> columns;
    std::vector<int> firstColumn; ///< of each measure, and one more for the end; every measure has a column
};

// The steps of making it, in their order.
void gatherChords(Music &music);
void gatherBeams(Music &music);
void chooseStems(Music &music);
void gatherColumns(Music &music);
/// Moves the heads, rests, accidentals and dots of a column out of each other's way, and measures it.
void arrangeColumn(Music &music, Column &column);
void spaceColumns(Music &music);

}
