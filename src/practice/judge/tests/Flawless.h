#pragma once
// A song with everything that makes judging hard, and the keys of a pupil who makes no mistake.
#include "practice/judge/Chart.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

struct Stroke {
    double timeMs = 0;
    int key = 0, force = 0;
};

inline void sortStrokes(std::vector<Stroke> &strokes)
{
    std::ranges::stable_sort(strokes, {}, [](const Stroke &stroke) { return std::pair(stroke.timeMs, stroke.force > 0); });
}

/// Every key on time, held for its length, with a force in proportion to its grade. `change` may spoil a note first.
template <class Change> std::vector<Stroke> strokesOf(const Chart &chart, double bpm, Change change)
{
    std::vector<Stroke> strokes;
    for (size_t index = 0; index < chart.notes().size(); ++index) {
        Chart::Note note = chart.notes()[index];
        change(note, int(index));
        if (note.key == 0)
            continue;
        const double onsetMs = score::quartersToMs(note.time, bpm);
        const double heldMs = note.length > 0 ? score::quartersToMs(note.length, bpm) : score::ShortestKeyMs;
        strokes.push_back({std::round(onsetMs), note.key, 90 * note.powerGarde});
        strokes.push_back({std::round(onsetMs + heldMs) - 1, note.key, 0});
    }
    sortStrokes(strokes);
    return strokes;
}

inline std::vector<Stroke> flawless(const Chart &chart, double bpm)
{
    return strokesOf(chart, bpm, [](Chart::Note &, int) {});
}

/// Three measures at 120 to the quarter, so many times: rests, dots, a tie over the bar line, triplets, repeated
/// sixteenths, chords, a key that both hands share, and the pedal.
inline std::string etudeXml(int times = 1)
{
    const auto note = [](std::string pitch, int duration, std::string type, int staff, std::string more = "") {
        const std::string head =
            pitch.empty() ? "<rest/>"
                          : "<pitch><step>" + pitch.substr(0, 1) + "</step><octave>" + pitch.substr(1) + "</octave></pitch>";
        return "<note>" + head + "<duration>" + std::to_string(duration) + "</duration><voice>" + std::to_string(staff)
               + "</voice><type>" + type + "</type>" + more + "<staff>" + std::to_string(staff) + "</staff></note>\n";
    };
    const auto pedal = [](std::string type) {
        return "<direction><direction-type><pedal type=\"" + type
               + "\" line=\"yes\"/></direction-type><staff>2</staff></direction>";
    };
    const std::string triplet =
        "<time-modification><actual-notes>3</actual-notes><normal-notes>2</normal-notes></time-modification>";
    const std::string backup = "<backup><duration>48</duration></backup>";
    const std::string measures[] = {
        note("C5", 18, "quarter", 1, "<dot/>") + note("D5", 6, "eighth", 1) + note("", 12, "quarter", 1)
            + note("E5", 12, "quarter", 1, "<tie type=\"start\"/>") + backup + pedal("start") + note("C3", 24, "half", 2)
            + note("G3", 24, "half", 2, "<chord/>") + note("E3", 24, "half", 2) + pedal("stop"),
        note("E5", 12, "quarter", 1, "<tie type=\"stop\"/>") + note("F5", 4, "eighth", 1, triplet)
            + note("E5", 4, "eighth", 1, triplet) + note("D5", 4, "eighth", 1, triplet) + note("G4", 3, "16th", 1)
            + note("G4", 3, "16th", 1) + note("G4", 3, "16th", 1) + note("G4", 3, "16th", 1) + note("B4", 12, "quarter", 1)
            + backup + note("", 12, "quarter", 2) + note("G2", 36, "half", 2, "<dot/>"),
        note("E4", 24, "half", 1) + note("C4", 24, "half", 1) + backup + note("C3", 24, "half", 2) + note("C4", 24, "half", 2)};

    std::string xml =
        "<score-partwise><work><work-title>小练习曲</work-title></work><part-list><score-part id=\"P1\"/></part-list>"
        "<part id=\"P1\">";
    std::string opening =
        "<attributes><divisions>12</divisions><key><fifths>0</fifths></key><time><beats>4</beats><beat-type>4"
        "</beat-type></time><staves>2</staves><clef number=\"1\"><sign>G</sign><line>2</line></clef>"
        "<clef number=\"2\"><sign>F</sign><line>4</line></clef></attributes><direction><direction-type><metronome>"
        "<beat-unit>quarter</beat-unit><per-minute>120</per-minute></metronome></direction-type></direction>";
    for (int index = 0; index < 3 * times; ++index)
        xml += "<measure number=\"" + std::to_string(index + 1) + "\">" + std::exchange(opening, {}) + measures[index % 3]
               + "</measure>";
    return xml + "</part></score-partwise>";
}
