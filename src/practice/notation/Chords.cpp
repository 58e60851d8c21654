// From notes to chords, beam groups and stem directions.
#include "Music.h"

#include <cmath>
#include <map>
#include <utility>

namespace notation {
namespace {
using score::Beam;
using score::NoteType;
using score::Stem;

constexpr size_t MostHeads = 24, MostVoices = 8;

Chord chordFrom(const score::Score &score, int index)
{
    const score::noteAttribute &note = score.notes[index];
    const score::Measure &measure = score.measures[note.measure];
    Chord chord{.note = index, .measure = note.measure, .voice = note.voice, .staff = staffOf(note.isUp)};
    chord.position = note.timeLineDuration;
    chord.duration = note.duration;
    chord.isRest = note.isRest;
    // Unless the note itself is marked, a rest counts as one for the whole measure only if it
    // lasts for the nominal length too. A quarter rest that fills a pickup of one beat keeps its
    // own sign.
    const bool fillsMeasure = note.sumDuration == 0 && note.duration >= std::max(measure.duration, measure.nominalDuration());
    chord.isMeasureRest = note.isRest && (note.isMeasureRest || fillsMeasure);
    chord.type = chord.isMeasureRest ? NoteType::Whole : note.type;
    chord.dots = chord.isMeasureRest ? 0 : std::min(note.dotNum, 4);
    chord.isGrace = note.isGrace;
    chord.isSlashed = note.isHaveSlash;
    chord.isHidden = true; // until a head is not
    chord.size = note.isGrace || note.isCue ? SmallNoteSize : 1;
    chord.hasStem = !note.isRest && note.type > NoteType::Whole && note.stem != Stem::None;
    return chord;
}

void addHead(const score::Score &score, Chord &chord, int index)
{
    const score::noteAttribute &note = score.notes[index];
    // The first note always gets in, hidden or not, so every chord has a head to ask for its staff
    // and line.
    if (!chord.heads.empty() && (note.isHidden || note.isRest || chord.isRest || chord.heads.size() >= MostHeads))
        return;
    // A chord that is still hidden holds at most one hidden head, which gives way to the first
    // visible one.
    if (chord.isHidden)
        chord.heads.clear();
    chord.isHidden = note.isHidden;
    chord.marks |= note.marks;
    chord.hasFingering |= note.fingering != 0;
    const int restLine = chord.type == NoteType::Whole ? MiddleLine - 2 : MiddleLine;
    chord.heads.push_back({.note = index,
                           .staff = staffOf(note.isUp),
                           .line = note.isRest ? restLine : lineOf(score, note),
                           .accidental = note.isRest ? score::Accidental::None : note.accidental});
}

/// The beat that eighths and shorter notes are grouped by in a file that has no beams of its own.
int beatOf(const score::Score &score, const Chord &chord)
{
    const score::Measure &measure = score.measures[chord.measure];
    const double unit = 1024.0 / measure.beat_type;
    // A quarter is 256 long. In 4/4 a group lasts 256, in 6/8 three eighths or 384, in 4/8 two
    // eighths or 256.
    const double beat = measure.beat_type < 8 ? unit : measure.beats % 3 == 0 ? 3 * unit : 2 * unit;
    // A short first measure is counted from its end: with one quarter in 4/4 the lead is 768, so
    // its notes fall in the fourth beat and not in the first.
    const double lead = chord.measure == 0 ? std::max(0.0, measure.nominalDuration() - measure.duration) : 0;
    return int((chord.position - measure.timeLineDuration + lead + 0.01) / beat);
}

bool continuesBeam(const Music &music, const Chord &last, const Chord &chord, bool fileHasBeams)
{
    // A grace note must stand at the same position as the chord before it, a full note later. The
    // next measure is allowed for beams that the file carries over a bar line.
    if (chord.position < last.position || (chord.position == last.position) != chord.isGrace || chord.measure > last.measure + 1)
        return false;
    if (!fileHasBeams)
        return chord.measure == last.measure && std::abs(last.position + last.duration - chord.position) < 0.01
               && beatOf(music.score, chord) == beatOf(music.score, last);
    const Beam before = music.score.notes[last.note].beams[0], now = music.score.notes[chord.note].beams[0];
    return (before == Beam::Begin || before == Beam::Continue) && (now == Beam::Continue || now == Beam::End);
}

/// A staff that has notes in a measure needs no sign that another voice rests throughout; it would only be in their way.
void hideIdleVoices(std::span<Chord> chords)
{
    // Takes two passes, since a measure rest may come before the notes of another voice. The
    // exchange leaves the first measure rest on a free staff visible and hides those after it.
    std::array<bool, 2> isTaken{};
    for (const Chord &chord : chords)
        isTaken[chord.staff] |= !chord.isHidden && !chord.isMeasureRest;
    for (Chord &chord : chords)
        if (chord.isMeasureRest && !chord.isHidden)
            chord.isHidden = std::exchange(isTaken[chord.staff], true);
}

/// Tells the chords of one measure whether another voice is on their staff meanwhile.
void findLeans(std::span<Chord> chords)
{
    struct Voice {
        int number;
        double start, end;
    };
    std::array<std::vector<Voice>, 2> voices;
    for (const Chord &chord : chords) {
        if (chord.isHidden || chord.isGrace)
            continue;
        std::vector<Voice> &known = voices[chord.staff];
        const double end = chord.position + chord.duration;
        if (const auto voice = std::ranges::find(known, chord.voice, &Voice::number); voice != known.end())
            *voice = {chord.voice, std::min(voice->start, chord.position), std::max(voice->end, end)};
        else if (known.size() < MostVoices)
            known.push_back({chord.voice, chord.position, end});
    }
    for (Chord &chord : chords) {
        int higher = 0;
        bool isShared = false;
        for (const Voice &other : voices[chord.staff]) {
            // The 0.01 keeps voices that only touch end to end from counting as simultaneous, and
            // gives notes without length a moment in which to meet others.
            if (other.number == chord.voice || other.end <= chord.position + 0.01
                || other.start >= chord.position + std::max(chord.duration - 0.01, 0.01))
                continue;
            isShared = true;
            higher += other.number < chord.voice;
        }
        // With voices 1, 2 and 3 together, the first and third lean up and the second down.
        chord.lean = !isShared ? 0 : higher % 2 ? Below : Above;
    }
}

/// A rest keeps to the side that the stems of its voice point to, whatever number the voice has.
void leanRests(std::span<Chord> chords)
{
    // Each chord votes with its lean, which by now follows its stem. Two up and one down give -1,
    // so the rests of that voice go above. A voice without a majority takes the side opposite to
    // the other voices of the staff, and if those are even too the lean stays.
    std::map<std::pair<int, int>, int> ofVoice;
    std::array<int, 2> ofStaff{};
    for (const Chord &chord : chords)
        if (!chord.isRest && !chord.isGrace && !chord.isHidden) {
            ofVoice[{chord.staff, chord.voice}] += chord.lean;
            ofStaff[chord.staff] += chord.lean;
        }
    for (Chord &chord : chords) {
        if (!chord.isRest || !chord.lean)
            continue;
        const int own = ofVoice[{chord.staff, chord.voice}];
        if (const int vote = own ? own : -ofStaff[chord.staff])
            chord.lean = vote < 0 ? Above : Below;
    }
}

/// For chords that share a beam, or for one alone.
bool wantsStemsUp(const Music &music, std::span<const int> group)
{
    int top = MiddleLine, bottom = MiddleLine, weight = 0;
    for (const int index : group) {
        const Chord &chord = music.chords[index];
        // A direction written for any chord holds for the whole group; the first one found wins.
        if (const Stem stem = music.score.notes[chord.note].stem; stem == Stem::Up || stem == Stem::Down)
            return stem == Stem::Up;
    }
    for (const int index : group) {
        const Chord &chord = music.chords[index];
        if (chord.lean || chord.isGrace)
            return chord.lean != Below;
        for (const Head &head : chord.heads) {
            top = std::min(top, head.line);
            bottom = std::max(bottom, head.line);
            weight += head.line - MiddleLine;
        }
    }
    // Heads three lines above the middle and one below give 1 - 3 = -2, so the stems go down.
    // Equal distances are settled by the sum over all heads, and a sum of zero means down.
    const int further = (bottom - MiddleLine) - (MiddleLine - top);
    return further ? further > 0 : weight > 0;
}

/// Stems may point at a beam from both sides if the file says so and there is room between the heads.
bool keepsKnee(const Music &music, const BeamGroup &group)
{
    // The 100 for each staff puts the heads of the lower staff below those of the upper. If the
    // stems all point one way, the other extreme keeps its starting value and the test passes, so
    // such a group also stays as written.
    int lowestHanging = -1000, highestStanding = 1000, flags = 1;
    for (const int index : group.chords) {
        const Chord &chord = music.chords[index];
        const Stem stem = music.score.notes[chord.note].stem;
        const Head &head = chord.outerHead(stem == Stem::Up ? Above : Below);
        if (stem == Stem::Up)
            highestStanding = std::min(highestStanding, head.line + 100 * head.staff);
        else if (stem == Stem::Down)
            lowestHanging = std::max(lowestHanging, head.line + 100 * head.staff);
        else
            return false;
        flags = std::max(flags, flagsOf(chord.type));
    }
    return highestStanding - lowestHanging >= 7 + 2 * flags;
}

void chooseBeamStems(Music &music, const BeamGroup &group)
{
    const bool asWritten = keepsKnee(music, group), isUp = wantsStemsUp(music, group.chords);
    for (const int index : group.chords) {
        Chord &chord = music.chords[index];
        // A beam across the staves lies between them: chords that start on the lower staff point
        // up to it, the others down. Heads are sorted by staff, so the front one of a chord on
        // both staves is on the upper.
        chord.isStemUp = asWritten             ? music.score.notes[chord.note].stem == Stem::Up
                         : group.crossesStaves ? chord.heads.front().staff == LowerStaff
                                               : isUp;
    }
}

template <class Step> void forEachMeasure(Music &music, Step step)
{
    for (auto first = music.chords.begin(); first != music.chords.end();) {
        const auto end = std::find_if(first, music.chords.end(), [&](const Chord &c) { return c.measure != first->measure; });
        step(std::span(first, end));
        first = end;
    }
}

}

Music::Music(const score::Score &score) : score(score)
{
    // The order matters: beams need chords, stems need beams, and the gaps need both the stems and
    // the filled columns.
    gatherChords(*this);
    gatherBeams(*this);
    chooseStems(*this);
    gatherColumns(*this);
    for (Column &column : columns)
        arrangeColumn(*this, column);
    spaceColumns(*this);
}

void gatherChords(Music &music)
{
    const score::Score &score = music.score;
    music.chords.reserve(score.notes.size());
    for (int index = 0; index < int(score.notes.size()); ++index) {
        const score::noteAttribute &note = score.notes[index];
        if (!note.isChord || music.chords.empty() || music.chords.back().measure != note.measure)
            music.chords.push_back(chordFrom(score, index));
        addHead(score, music.chords.back(), index);
        // A note whose head was left out gets an entry as well, so the list can be indexed by any
        // note.
        music.chordOfNote.push_back(int(music.chords.size()) - 1);
    }
    // From here on the heads run from the top of the upper staff downwards, which the choice of
    // tie sides counts on.
    for (Chord &chord : music.chords)
        std::ranges::sort(chord.heads, {}, [](const Head &head) { return std::tuple(head.staff, head.line, head.note); });
    for (const score::Slur &slur : score.slurs)
        for (const int note : {slur.firstNote, slur.lastNote})
            music.chords[music.chordOfNote[note]].endsSlur = true;
}

void gatherBeams(Music &music)
{
    const bool fileHasBeams =
        std::ranges::any_of(music.score.notes, [](const auto &note) { return note.beams[0] != Beam::None; });
    std::map<std::pair<int, bool>, int> lastOfVoice; // grace notes have beams of their own within those of full notes
    for (int index = 0; index < int(music.chords.size()); ++index) {
        Chord &chord = music.chords[index];
        // A rest is passed over without forgetting the chord before it, so a beam that the file
        // continues can span it; a chord that cannot have a beam ends the run.
        if (chord.isRest || chord.isHidden)
            continue;
        int &lastIndex = lastOfVoice.try_emplace({chord.voice, chord.isGrace}, None).first->second;
        const bool canBeBeamed = chord.hasStem && flagsOf(chord.type) > 0;
        if (canBeBeamed && lastIndex != None && continuesBeam(music, music.chords[lastIndex], chord, fileHasBeams)) {
            Chord &last = music.chords[lastIndex];
            // The group is made only when a second chord joins, so no beam starts out with one.
            if (last.beam == None) {
                last.beam = int(music.beams.size());
                music.beams.push_back({{lastIndex}, last.spansStaves()});
            }
            chord.beam = last.beam;
            BeamGroup &group = music.beams[chord.beam];
            group.chords.push_back(index);
            group.crossesStaves |= chord.spansStaves() || chord.staff != last.staff;
        }
        lastIndex = canBeBeamed ? index : None;
    }
}

void chooseStems(Music &music)
{
    // Idle voices go first, as a hidden rest must not make the others lean.
    forEachMeasure(music, hideIdleVoices);
    forEachMeasure(music, findLeans);
    for (const BeamGroup &group : music.beams)
        chooseBeamStems(music, group);
    for (int index = 0; index < int(music.chords.size()); ++index) {
        Chord &chord = music.chords[index];
        if (chord.beam == None)
            chord.isStemUp = wantsStemsUp(music, {&index, 1});
        // The file or a shared beam may have overruled the lean; from now on it tells the side of
        // the actual stem.
        if (chord.lean && chord.hasStem)
            chord.lean = chord.stemSide();
    }
    forEachMeasure(music, leanRests);
}

}
