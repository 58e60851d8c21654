// The page must show the keys that are awaited. Some programs write only what sounds and leave the signs, or some of them,
// to whoever prints the score.
#include "Draft.h"
#include "Timing.h"

#include <map>
#include <utility>

namespace score {
namespace {

/// Gives a sign to every note without one that would otherwise be read as another key.
void addAccidentals(Score &score)
{
    using enum Accidental;
    constexpr Accidental signs[] = {DoubleFlat, Flat, Natural, Sharp, DoubleSharp};
    std::map<std::pair<bool, int>, int> inForce; // by staff and height, for the rest of the measure
    int measure = 0;
    std::vector<int> order = notesByOnset(score);
    // Grace notes are read first. Where two voices share a head, the sign of either serves both.
    std::ranges::stable_sort(order, {}, [&](int index) {
        const noteAttribute &note = score.notes[index];
        return std::pair(note.timeLineDuration, note.isGrace ? 0 : note.accidental != None ? 1 : 2);
    });
    for (const int index : order) {
        noteAttribute &note = score.notes[index];
        if (note.isRest || note.isHidden || (note.tiedFrom != score::None && note.accidental == None))
            continue;
        if (std::exchange(measure, note.measure) != note.measure)
            inForce.clear();
        const int inKey = fifthsTofifth(score.measures[measure].fifthsAt(note.sumDuration))[typeToNum(note.step)];
        int &alter = inForce.try_emplace({note.isUp, note.printedStep()}, inKey).first->second;
        if (std::exchange(alter, note.alter) != note.alter && note.accidental == None && std::abs(note.alter) <= 2)
            note.accidental = signs[note.alter + 2];
    }
}

/// A group ends where its notes add up to a plain note value.
void addTuplets(Score &score)
{
    int first = None;
    for (int index = 0; index < int(score.notes.size()); ++index) {
        const noteAttribute &note = score.notes[index];
        if (note.isChord || note.isGrace)
            continue;
        const auto continues = [&](const noteAttribute &start) {
            return start.measure == note.measure && start.voice == note.voice && start.actual == note.actual;
        };
        if (first == None || !continues(score.notes[first]))
            first = note.actual ? index : None;
        if (first == None || first == index)
            continue;
        const double length = note.sumDuration + note.duration - score.notes[first].sumDuration;
        const double halvings = std::log2(length / note.normal);
        if (std::abs(halvings - std::round(halvings)) < 0.02)
            score.tuplets.push_back({std::exchange(first, None), index, note.actual});
    }
    std::ranges::stable_sort(score.tuplets, {}, [&](const Tuplet &t) { return score.notes[t.firstNote].timeLineDuration; });
}

}

void completePrint(Score &score)
{
    addAccidentals(score);
    if (score.tuplets.empty())
        addTuplets(score);
}

}
