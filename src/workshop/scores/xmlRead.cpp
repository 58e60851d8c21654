#include "workshop/scores/xmlRead.h"

#include "practice/score/ScoreReader.h"

MusicXML::fifth xmlRead::fifthsTofifth(const MusicXML::fifth &Afifth, char touType, int num)
{
    const bool known = (touType == 'G' || touType == 'F') && std::abs(num) <= 7;
    return known ? score::fifthsTofifth(num) : Afifth;
}

std::optional<MusicXML> xmlRead::Read(std::string_view musicXml)
{
    const score::ReadResult read = score::readScore(musicXml);
    if (!read)
        return {};
    MusicXML result{MusicXML::notesOf(read.score, fifthsTofifth)};
    constexpr float MeasureSeconds = 60 / BPM * 4;
    constexpr int LastWhiteKey = 51;
    for (const MusicXML::notes &note : result.noteArray) {
        const int whiteKey = 7 * note.octave + score::typeToNum(note.step) - 5;
        if (note.isRest || whiteKey < 0 || whiteKey > LastWhiteKey)
            continue;
        const float share = note.xNum > 0 ? note.x / note.xNum : 0;
        result.LB.push_back(3 * whiteKey + 3 * (note.alter / 2) + 2 * (note.alter % 2));
        result.LT.push_back(MeasureSeconds * (note.measureNum - 1) + MeasureSeconds * share);
    }
    return result;
}
