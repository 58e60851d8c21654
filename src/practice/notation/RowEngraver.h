#pragma once
#include "Canvas.h"
#include "Layout.h"
#include "RowBreaks.h"

#include <unordered_map>

namespace notation {

/// What of the score's spans and directions lies in one row, wholly or in part: places in the score's lists.
struct RowMarks {
    std::vector<int> slurs, tuplets, wedges, pedals, octaveShifts, endings, directions;
};
std::vector<RowMarks> marksOfRows(const Music &music, const std::vector<RowPlan> &plans);

/// A row while it is engraved, at one distance of its staves. The steps below fill its canvas from the notes outwards.
class RowDraft {
public:
    /// A chord's ink so far.
    struct Reach {
        float stemTip = 0;
        bool isBeamed = false;
        float top = 0, bottom = 0; ///< of its heads and stem, and later of its articulations
        float &at(int side) { return side == Above ? top : bottom; }
    };

    RowDraft(const Music &music, const RowPlan &plan, const RowMarks &marks, float lowerStaffY);

    const Music &music;
    const score::Score &score;
    const RowPlan &plan;
    const RowMarks &marks;
    Row row;                 ///< without shapes and height
    std::vector<int> chords; ///< those that are drawn, from left to right
    Canvas canvas;

    bool holds(const Chord &chord) const { return chord.column >= plan.firstColumn() && chord.column < plan.endColumn(); }
    const Chord &chordOf(int note) const { return music.chords[music.chordOfNote[note]]; }
    Reach &reachOf(const Chord &chord) { return m_reaches[&chord]; }
    float columnX(int column) const { return m_columnX[column - plan.firstColumn()]; }
    /// What the x within a chord count from: its column, or the middle of the measure for a rest that fills it.
    float originOf(const Chord &chord) const;
    float centreOf(const Chord &chord) const { return originOf(chord) + chord.x + chord.headWidth() / 2; }
    float stemXOf(const Chord &chord) const { return originOf(chord) + chord.stemX(); }
    float yOf(const Head &head) const { return canvas.topOf(head.staff) + head.y(); }
    /// The middle of the heads at a place, or the bar line at a measure's end. The row's edges for a place outside it.
    float xOf(const score::Place &place) const;
    /// Between the signs of a slice of the plan.
    float notesLeft(size_t slice = 0) const { return m_notesLeft[slice]; }
    float notesRight(size_t slice) const { return m_notesRight[slice]; }
    float lastBarX() const { return row.measures.back().right; }

private:
    void placeColumns();
    size_t sliceOf(int measure) const { return size_t(measure - plan.slices.front().measure); }

    std::vector<float> m_columnX;
    std::vector<float> m_notesLeft, m_notesRight; // of each slice, between its signs
    std::unordered_map<const Chord *, Reach> m_reaches;
};

void drawStaves(RowDraft &draft);
void drawBeams(RowDraft &draft);
void drawChords(RowDraft &draft);
void drawTies(RowDraft &draft);
void drawArticulations(RowDraft &draft);
void drawTuplets(RowDraft &draft);
/// Those of the chords that a slur begins or ends on stand outside it, the others within.
void drawFingerings(RowDraft &draft, bool ofSlurEnds);
void drawSlurs(RowDraft &draft);
void drawOrnaments(RowDraft &draft);
void drawOctaveShifts(RowDraft &draft);
void drawDirections(RowDraft &draft);
void drawPedals(RowDraft &draft);
void drawEndings(RowDraft &draft);
void drawMeasureNumbers(RowDraft &draft);
void drawTempo(RowDraft &draft);

/// Runs all steps, with the staves as far apart as their ink needs, and enters `originOf` each of the row's chords.
Row engraveRow(const Music &music, const RowPlan &plan, const RowMarks &marks, std::vector<float> &chordOrigins);

}
