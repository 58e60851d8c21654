/*
 * Turns one chord at a time into padded texts for the piano's auto-play. The constructor settles
 * once whether score or performance is sent, which chords belong to the run and where it begins.
 * ZDDateSend and OldZDDateSend then gather a chord's keys from their own source and hand them to
 * texts(), which numbers, times and pads them. The tempo is read from the settings at each call,
 * so a chord sent again after a change of tempo carries new times.
 */
#include "older/staffplay/OlderSong.h"

#include "practice/score/PianoTool.h"
#include "practice/settings/Game4Configure.h"
#include "webapi/ToolImage.h"

static constexpr int LoudestPower = 1, SoftestPower = 499; // on the scale of these texts, where less is louder
static constexpr double Slack = 0.01;                      // so that rounding errors cost no millisecond

static QByteArray digits(double number, int length)
{
    // The conversion cuts off the fraction: 499.995 becomes 500, 499.98 stays 499.
    return ToolBox::ToolImage::intToSring_fixedlength(int(number + Slack), length).toLatin1();
}

OlderSong::OlderSong(const StaffRun &run, const score::ForceInputs &forces)
    : m_isPlayed(Game4Configure::oldSetProperty.zdPlayPath == 1), m_score(run.score), m_powers(run.score->notes.size()),
      notePlayArray(calculatePlayNoteSendNum(run.performance.notes()))
{
    const double startTime = run.playhead.time();
    const auto &loop = run.playhead.loop();
    // A chord that begins at `time` itself is not counted, so the result is also the index of the
    // first chord from there on.
    const auto playedBefore = [this](double time) {
        constexpr double SameTime = 1e-4;
        return int(std::ranges::count_if(notePlayArray, [&](const auto &chord) { return chord[0].time() < time - SameTime; }));
    };
    // Played notes are counted in playing time, which a change of tempo within the score stretches.
    zdPlayFirstDirection = m_isPlayed ? startTime * score::QuarterUnits : run.positionAt(startTime);
    zdPlayFirstNum = m_isPlayed ? playedBefore(startTime) : run.chart.entryFrom(startTime);
    const int lastEntry = loop ? loop->last : run.chart.entryCount() - 1;
    // With a loop, the chords before the entry that follows it are counted, and one less is the
    // last index. An empty performance gives -1, for which timeOf() knows no chord.
    zdPlayLastOneNote = !m_isPlayed ? lastEntry
                        : loop      ? playedBefore(run.chart.timeOf(lastEntry + 1)) - 1
                                    : int(notePlayArray.size()) - 1;

    // Worked out once and kept by note index, so a chord that is sent again has the same forces.
    score::ForceModel model(score::ForceModel::AppSound, forces);
    for (const score::Entry &entry : m_score->noteArray)
        for (int note : entry.notes)
            m_powers[note] = model.olderFramePower(m_score->notes[note]);
}

std::optional<double> OlderSong::timeOf(int num) const
{
    if (num < zdPlayFirstNum || num > zdPlayLastOneNote)
        return {};
    return m_isPlayed ? notePlayArray[num][0].time() : m_score->noteArray[num].time;
}

QByteArrayList OlderSong::ZDDateSend(int num) const
{
    if (!timeOf(num))
        return {};
    const SetProperty &settings = Game4Configure::oldSetProperty;
    std::vector<Key> keys;
    for (int index : m_score->noteArray[num].notes) {
        const score::noteAttribute &note = m_score->notes[index];
        // A note of a staff that is not auto-played stays in the list, marked, because it still
        // counts towards the six and twelve places in texts().
        keys.push_back({note.ketCode, m_powers[index],
                        score::heldMs(note.actualDuration / score::QuarterUnits, settings.bpm, note.isNeedloss),
                        !note.isForBothHands && !settings.autoPlaysStaff(note.isUp)});
    }
    // Pedals come after the notes and take places like keys, so beside twelve notes a pedal is
    // dropped.
    for (const score::Pedal &pedal : m_score->pedals)
        if (m_score->entryFrom(pedal.start.timeLineDuration) == num)
            keys.push_back({score::PedalKey, score::PedalForce, score::quartersToMs(pedal.timeLength, settings.bpm)});
    return texts(num, m_score->noteArray[num].timeLineDuration, keys, "ZC");
}

QByteArrayList OlderSong::OldZDDateSend(int num) const
{
    if (!timeOf(num))
        return {};
    constexpr double ShortestMs = 200;
    std::vector<Key> keys;
    for (const PlayedNote &note : notePlayArray[num]) {
        const double quarters = note.actualDuration * note.beat_type / score::WholeUnits;
        // The scale is turned round, since less is louder here: a power of 200 goes out as 300.
        const int power = 500 - int(ToolBox::PianoTool::speedToPower(float(note.power), 0));
        keys.push_back({note.keyCode, std::clamp(power, LoudestPower, SoftestPower),
                        std::max(ShortestMs, score::quartersToMs(quarters, Game4Configure::oldSetProperty.bpm))});
    }
    return texts(num, notePlayArray[num][0].sumDuration, keys, "ZD");
}

QByteArrayList OlderSong::texts(int num, double position, const std::vector<Key> &keys, const char *secondHead) const
{
    constexpr int MostKeys = 12, KeysOfFirst = 6, LengthBeforeEnd = 78, LengthRoundMs = 100000;
    // Times count from the playhead: a chord at 256 with the playhead at 128 is half a quarter
    // away, 500 ms at 60 bpm, and is written as 501.
    const double quarters = (position - zdPlayFirstDirection) / score::QuarterUnits;
    const QByteArray place =
        digits(num - zdPlayFirstNum + 1, 4) + digits(score::quartersToMs(quarters, Game4Configure::oldSetProperty.bpm) + 1, 6);
    QByteArrayList texts{"ZD" + place};
    for (int i = 0; i < std::min(MostKeys, int(keys.size())); ++i) {
        const Key &key = keys[i];
        if (key.isLeftOut)
            continue;
        texts.last() += digits(key.key, 2) + digits(key.power, 5) + digits(std::fmod(key.lengthMs, LengthRoundMs), 4);
        // The piano expects a second text, if an empty one, after six played notes.
        if (i + 1 == KeysOfFirst && (m_isPlayed || keys.size() > KeysOfFirst))
            texts += secondHead + place;
    }
    // Twelve characters of head and six keys of eleven make 78; the ending brings 80.
    for (QByteArray &text : texts)
        text = text.leftJustified(LengthBeforeEnd, '0') + "ZY";
    return texts;
}
