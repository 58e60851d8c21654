#include "practice/mole/MousexmlRead1.h"

#include <algorithm>

/// Notes below and above the three octaves of holes are folded into them; sharps and flats take the hole of their letter.
static int holeOf(const score::noteAttribute &note)
{
    if (note.octave < 1 || note.octave > 8)
        return -1;
    return 7 * (std::clamp(note.octave, 3, 5) - 3) + score::typeToNum(note.step);
}

/// How far into its measure the note is printed, 0 to 1. A file without positions is spaced by time.
static double placeIn(const score::Measure &measure, const score::noteAttribute &note)
{
    if (note.noteX && measure.width.value_or(0) > 0)
        return *note.noteX / *measure.width;
    return note.sumDuration / measure.nominalDuration();
}

MousexmlRead1::MousexmlRead1(const score::Score &score)
{
    constexpr double MeasureSeconds = 60 / BPM * 4;
    for (const auto &note : score.notes) {
        if (!note.isUp || note.isRest || !note.step)
            continue;
        const auto &measure = score.measures[note.measure];
        Holenum.push_back(holeOf(note));
        time.push_back(MeasureSeconds * (measure.number - 1 + placeIn(measure, note)));
        survival.push_back(MeasureSeconds * note.duration / score::WholeUnits);
    }
}
