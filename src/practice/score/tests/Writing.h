#pragma once
// Small scores for tests, written out as MusicXML.
#include <string>

namespace writing {

using std::string;

inline string tag(const string &name, const string &content) { return '<' + name + '>' + content + "</" + name + '>'; }
inline string tag(const string &name, int number) { return tag(name, std::to_string(number)); }

/// A pitch is written "C4", "F#5" or "Bb3".
inline string note(const string &pitch, int duration, const string &more = {})
{
    const string alter = pitch[1] == '#' ? tag("alter", 1) : pitch[1] == 'b' ? tag("alter", -1) : "";
    return tag("note", tag("pitch", tag("step", pitch.substr(0, 1)) + alter + tag("octave", pitch.substr(pitch.size() - 1)))
                           + tag("duration", duration) + more);
}
inline string rest(int duration, const string &more = {}) { return tag("note", "<rest/>" + tag("duration", duration) + more); }
inline string backup(int duration) { return tag("backup", tag("duration", duration)); }
inline string direction(const string &type, const string &more = {})
{
    return tag("direction", tag("direction-type", type) + more);
}
inline string words(const string &text) { return direction(tag("words", text)); }
inline string dynamic(const string &mark, const string &more = {}) { return direction(tag("dynamics", '<' + mark + "/>"), more); }
inline string wedge(const string &type) { return direction("<wedge type='" + type + "'/>"); }
inline string pedal(const string &type) { return direction("<pedal type='" + type + "' line='yes'/>"); }
inline string metronome(const string &unit, const string &count, const string &dot = {})
{
    return direction(tag("metronome", tag("beat-unit", unit) + dot + tag("per-minute", count)));
}
inline string attributes(int divisions, int beats = 4, int beatType = 4)
{
    return tag("attributes", tag("divisions", divisions) + tag("time", tag("beats", beats) + tag("beat-type", beatType)));
}
inline string repeated(const string &text, int times)
{
    string all;
    while (times-- > 0)
        all += text;
    return all;
}

inline const string Bar = "</measure><measure>", NextPart = "</measure></part><part><measure>";
inline const string Lower = "<staff>2</staff>", Chord = "<chord/>", TieStart = "<tie type='start'/>",
                    TieStop = "<tie type='stop'/>";

inline string scoreOf(const string &music) { return tag("score-partwise", tag("part", tag("measure", music))); }

}
