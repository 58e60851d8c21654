// From chords to columns, and the room that each column asks for.
#include "Music.h"
#include "Signs.h"

#include <cmath>

namespace notation {
namespace {

constexpr size_t MostChords = 8, MostSignChanges = 32; // in a column, and in a measure
constexpr float InkGap = 0.45f, BarGap = 1.0f;

/// The room of a note grows with its length, but more slowly: by about a half when the length doubles.
float roomFor(double duration) { return 3.6f * std::pow(float(std::clamp(duration, 8.0, 2048.0)) / 256, 0.56f); }

void gatherMeasure(Music &music, int index, int firstChord, int endChord)
{
    struct Slot {
        double position;
        Column::Kind kind;
        int order; ///< of a grace note: -1 is the last before its note
        int chord;
        auto place() const { return std::tuple(position, kind, order); }
    };
    const score::Measure &measure = music.score.measures[index];
    // The slot without a chord gives even an empty measure a column for notes.
    std::vector<Slot> slots{{measure.timeLineDuration, Column::Notes, 0, None}};
    for (int n = endChord - 1, order = 0; n >= firstChord; --n) {
        const Chord &chord = music.chords[n];
        const bool goesOn =
            n + 1 < endChord && music.chords[n + 1].voice == chord.voice && music.chords[n + 1].position == chord.position;
        // Runs backwards to number grace notes from their note: three before it get -1, -2 and -3
        // from last to first. Groups of different length in two voices thus line up at their ends.
        order = !chord.isGrace ? 0 : goesOn ? order - 1 : -1;
        slots.push_back({chord.position, chord.isGrace ? Column::Graces : Column::Notes, order, n});
    }
    const auto addChanges = [&](const auto &changes) {
        for (size_t n = 0; n < std::min(changes.size(), MostSignChanges); ++n)
            slots.push_back({measure.timeLineDuration + changes[n].sumDuration, Column::Signs, 0, None});
    };
    addChanges(measure.clefChanges);
    addChanges(measure.keyChanges);
    std::ranges::sort(slots, {}, [](const Slot &slot) { return std::pair(slot.place(), slot.chord); });

    for (size_t n = 0; n < slots.size(); ++n) {
        const Slot &slot = slots[n];
        if (n == 0 || slot.place() != slots[n - 1].place())
            music.columns.push_back({.kind = slot.kind, .measure = index, .position = slot.position});
        Column &column = music.columns.back();
        // The run is built for the moment and not for one slot, so where a clef and a key change
        // share the column only the first slot builds it.
        if (slot.kind == Column::Signs && column.signs.empty()) {
            SignRun run;
            run.change(measure, slot.position - measure.timeLineDuration);
            column.signs = std::move(run.shapes());
            for (const Shape &sign : column.signs)
                column.reach(staffOf(sign.hand == Shape::Right), sign.box.left - 0.2f, sign.box.right + 0.2f);
        } else if (slot.chord != None) {
            Chord &chord = music.chords[slot.chord];
            chord.column = int(music.columns.size()) - 1;
            // Beyond eight chords a column takes no more: the chord is hidden, and has to leave
            // its beam too, or the group would still count it. It keeps its column number.
            if (column.chords.size() >= MostChords && chord.beam != None)
                std::erase(music.beams[chord.beam].chords, slot.chord);
            chord.isHidden |= column.chords.size() >= MostChords;
            if (!chord.isHidden)
                column.chords.push_back(slot.chord);
        }
    }
}

void reserveForDynamics(Music &music)
{
    for (const score::Direction &direction : music.score.directions) {
        const Shapes shapes = direction.kind == score::Direction::Dynamic ? dynamicShapes(direction.text) : Shapes();
        const std::pair wanted(direction.place.timeLineDuration, Column::Notes);
        // The search relies on the columns being sorted by position and then kind. A dynamic
        // between columns reserves nothing.
        const auto column =
            std::ranges::lower_bound(music.columns, wanted, {}, [](const Column &c) { return std::pair(c.position, c.kind); });
        if (!shapes.empty() && column != music.columns.end() && column->position == wanted.first) {
            const Box box = boxOf(shapes).moved(widthOf(Glyph::NoteheadBlack) / 2, 0);
            column->reach(Column::DynamicsLane, box.left, box.right);
        }
    }
}

/// A gap is its share of the room of the shortest note that sounds during it, so that each voice stays even.
void findNaturalGaps(const Music &music, std::span<Column> columns, double measureEnd)
{
    std::vector<const Chord *> sounding;
    for (size_t n = 0; n < columns.size(); ++n) {
        Column &column = columns[n];
        if (column.kind != Column::Notes)
            continue;
        const double gap = (n + 1 < columns.size() ? columns[n + 1].position : measureEnd) - column.position;
        // Long notes stay in the list from column to column, so a note held by one voice is
        // measured against the shorter ones in another.
        std::erase_if(sounding, [&](const Chord *chord) { return chord->position + chord->duration <= column.position + 0.01; });
        for (const int chord : column.chords)
            if (sounding.size() < 2 * MostChords)
                sounding.push_back(&music.chords[chord]);
        const auto shortest = std::ranges::min_element(sounding, {}, &Chord::duration);
        // With 128 to the next column while the shortest note lasts 256, the gap is half of the
        // 3.6 for a quarter, or 1.8. The least of 1 avoids a division by zero.
        const double duration = std::max({gap, shortest == sounding.end() ? 0 : (*shortest)->duration, 1.0});
        column.naturalGap = roomFor(duration) * float(std::max(gap, 0.0) / duration);
    }
}

void findLeastGaps(std::span<Column> columns)
{
    std::array<float, Column::Lanes> inkRight; // from the present column, with all gaps at their least
    inkRight.fill(-100);
    for (size_t n = 0; n < columns.size(); ++n) {
        Column &column = columns[n];
        const Column *next = n + 1 < columns.size() ? &columns[n + 1] : nullptr;
        column.leastGap = next ? 0.5f : 1.5f;
        for (int lane = 0; lane < Column::Lanes; ++lane) {
            if (column.uses[lane])
                inkRight[lane] = std::max(inkRight[lane], column.right[lane]);
            // Ink up to 2 in a lane and a next column that begins at -0.5 there need 2 + 0.45 +
            // 0.5 = 2.95.
            if (next && next->uses[lane])
                column.leastGap = std::max(column.leastGap, inkRight[lane] + InkGap - next->left[lane]);
            else if (!next)
                column.leastGap = std::max(column.leastGap, inkRight[lane] + (lane == Column::DynamicsLane ? 0.3f : BarGap));
        }
        // Seen from the next column, that ink then ends at -0.95. Keeping it lets long ink push
        // columns further on if those between leave its lane empty.
        for (float &right : inkRight)
            right -= column.leastGap;
    }
}

/// A stem that points up stands at the right of its head and one that points down at the left: under one beam the two would
/// all but touch.
void widenKnees(Music &music)
{
    for (const BeamGroup &group : music.beams)
        for (size_t n = 1; n < group.chords.size(); ++n) {
            const Chord &before = music.chords[group.chords[n - 1]], &chord = music.chords[group.chords[n]];
            if (before.isStemUp && !chord.isStemUp && chord.column == before.column + 1) {
                Column &column = music.columns[before.column];
                // Puts at least 1.4 between the two stems. This has to follow the search for the
                // least gaps, which sets them afresh for each column.
                column.leastGap = std::max(column.leastGap, before.stemX() - chord.stemX() + 1.4f);
                column.naturalGap += 0.3f;
            }
        }
}

/// Signs and grace notes stand in the room of the note before them, as far as that goes.
void borrowRoom(std::span<Column> columns)
{
    Column *lender = nullptr;
    for (Column &column : columns) {
        // A lender of 4 before a column that needs 2 goes down to 3; the 0.7 would stop such a
        // step at 2.8.
        if (column.kind == Column::Notes)
            lender = &column;
        else if (lender)
            lender->naturalGap = std::max(lender->naturalGap * 0.7f, lender->naturalGap - column.leastGap / 2);
    }
}

}

void Column::reach(int lane, float from, float to)
{
    uses[lane] = true;
    left[lane] = std::min(left[lane], from);
    right[lane] = std::max(right[lane], to);
}

void gatherColumns(Music &music)
{
    int chord = 0;
    for (int measure = 0; measure < int(music.score.measures.size()); ++measure) {
        const int first = chord;
        // Chords have to come in the order of their measures, as the count never goes back.
        while (chord < int(music.chords.size()) && music.chords[chord].measure == measure)
            ++chord;
        music.firstColumn.push_back(int(music.columns.size()));
        gatherMeasure(music, measure, first, chord);
    }
    // One entry more than there are measures, so that the end of a measure is the next one's
    // start, also for the last.
    music.firstColumn.push_back(int(music.columns.size()));
}

void spaceColumns(Music &music)
{
    // Dynamics widen the lanes of their columns and so have to come before the least gaps are
    // measured.
    reserveForDynamics(music);
    for (size_t measure = 0; measure < music.score.measures.size(); ++measure) {
        const std::span columns(music.columns.begin() + music.firstColumn[measure],
                                music.columns.begin() + music.firstColumn[measure + 1]);
        findNaturalGaps(music, columns, music.score.measures[measure].end());
        findLeastGaps(columns);
        // Needs the least gaps of the signs and grace notes just found.
        borrowRoom(columns);
        if (columns.size() == 1) // room for a rest in the middle
            columns[0].leastGap = std::max(columns[0].leastGap, 4.0f);
    }
    widenKnees(music);
}

}
