#include "workshop/scores/xmlRead1.h"

#include "base/Debugger.h"
#include "engine/Pages.h"
#include "library/song/SingDetails.h"
#include "practice/score/ScoreReader.h"

static const PageEntry noteLogPage{"xmlRead1", "Workshop/NoteLogPage"};

MusicXML::fifth xmlRead1::fifthsTofifth(const MusicXML::fifth &table, char sign, int count)
{
    if ((sign != 'G' && sign != 'F') || std::abs(count) > 7)
        return table;
    MusicXML::fifth alters = score::fifthsTofifth(sign == 'G' ? count : -count);
    if (sign == 'F')
        for (int &alter : alters)
            alter = -alter;
    if (count == -1)
        alters[score::typeToNum(sign == 'G' ? 'E' : 'C')] = 1;
    return alters;
}

void xmlRead1::Start()
{
    const std::string text = SingDetails::Opath->isEmpty() ? MusicXML::builtInScore() : SingDetails::Opath->toStdString();
    const auto read = [text]() -> Fetched<Notes> {
        const score::ReadResult read = score::readScore(text);
        if (!read)
            return Fetched<Notes>::failed(QString::fromStdString(read.error));
        return MusicXML::notesOf(read.score, fifthsTofifth);
    };
    m_load.start({.fetch = read,
                  .show = [this](auto &notes) { logNotes(notes); },
                  .isEmpty = [](auto &notes) { return notes.empty(); },
                  .needsNetwork = false});
}

void xmlRead1::logNotes(const Notes &notes)
{
    const auto word = [](bool yes) { return yes ? "True" : "False"; };
    m_notes.clear();
    for (const MusicXML::notes &note : notes) {
        const QStringList lines{
            "measureNum:" + QString::number(note.measureNum), "step:" + (note.step ? QString(QChar(note.step)) : QString()),
            "octave:" + QString::number(note.octave),         "type:" + note.type,
            "alter:" + QString::number(note.alter),           QStringLiteral("isChord:") + word(note.isChord),
            QStringLiteral("isRest:") + word(note.isRest)};
        for (const QString &line : lines)
            Debugger::Log(line.toStdString());
        m_notes += lines.join("  ");
    }
    emit notesChanged();
}
