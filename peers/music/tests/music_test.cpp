#include "peers/music/Piece.h"
#include "peers/music/Songs.h"
#include "piano/PlayFile.h"

#include <QtGui/QImage>
#include <gtest/gtest.h>

#include <cmath>
#include <map>
#include <set>

namespace {

const QList<music::Song> &songs()
{
    static const QList<music::Song> all = music::songs();
    return all;
}

music::Piece piece(const QString &lines) { return music::parse("Test; nobody; 2000; 1; ; star\n" + lines); }

/// Reads a score text as the app does: by lines, with accidentals kept for a letter until the next attributes.
struct Reader {
    struct Note {
        int time, key, length; // score units
        bool operator<(const Note &o) const { return std::tuple(key, time, -length) < std::tuple(o.key, o.time, -o.length); }
    };
    std::vector<Note> notes, pedals;
    double unitMs = 0;
    int measures = 0, end = 0;
    std::string error;

    explicit Reader(const QByteArray &score)
    {
        for (const QByteArray &line : score.split('\n'))
            if (!line.isEmpty() && error.empty())
                read(line);
        if (beamOpen)
            fail("a last beam that is never drawn");
        if (!tied.empty())
            fail("a tie without end");
    }

private:
    void fail(const QByteArray &what)
    {
        if (error.empty())
            error = what.toStdString() + " in measure " + std::to_string(measures);
    }

    void read(const QByteArray &line)
    {
        QByteArray l = line;
        const QList<QByteArray> items = l.replace(" ", "").replace('<', '|').replace('>', '|').split('|');
        // one element a line: |tag| or |tag|text|/tag|
        if (!items[0].isEmpty() || !items.last().isEmpty() || (items.size() != 3 && items.size() != 5))
            return fail("line " + line);
        const QByteArray &tag = items[1], &value = items[2];
        const auto number = [&] {
            bool ok;
            const int n = value.toInt(&ok);
            if (!ok)
                fail("not a whole number: " + line);
            return n;
        };
        const auto quoted = [&](int i) { return tag.split('"').value(2 * i + 1); };
        if (tag == "left-margin") {
            ++rows;
            onsets.clear();
        } else if (tag.startsWith("measurenumber=")) {
            if (measures == 0 && rows != 2)
                fail("rows before the music");
            if (quoted(0).toInt() != ++measures || quoted(1).toInt() < 100 || tag.count('"') != 4)
                fail(line);
            width = quoted(1).toInt();
            attributes = false;
            at = 0;
        } else if (tag == "beats")
            beats = number();
        else if (tag == "beat-type")
            beatType = number();
        else if (tag == "per-minute")
            unitMs = 60000.0 / number() / (1024.0 / beatType);
        else if (tag == "fifths")
            fifths = number();
        else if (tag == "/attributes") {
            attributes = true;
            for (auto &staff : alters)
                for (int step = 0; step < 7; ++step)
                    staff[step] = music::keyAlter(fifths, step);
        } else if (tag == "backup" || tag == "forward")
            moving = tag == "backup" ? -1 : 1;
        else if (tag == "/backup" || tag == "/forward")
            moving = 0;
        else if (tag.startsWith("note") && tag.contains("default-x")) {
            if (!attributes)
                fail("no attributes");
            note = {};
            bool ok;
            const int x = quoted(0).toInt(&ok);
            if (!ok || quoted(0).size() > 5 || x < 1 || x >= width)
                fail(line);
        } else if (tag == "note" || tag.startsWith("rest") || tag.startsWith("chord")) {
            if (tag != "rest/" && tag != "chord/")
                fail(line);
            (tag == "rest/" ? note.rest : note.chord) = true;
        } else if (tag == "pitch" && !note.chord)
            beamOpen = false;
        else if (tag == "step")
            note.step = QByteArray("CDEFGAB").indexOf(value);
        else if (tag == "octave")
            note.octave = number();
        else if (tag == "alter")
            note.alter = number();
        else if (tag == "accidental")
            note.natural = value == "natural";
        else if (tag == "duration") {
            note.length = number();
            at += moving * note.length;
            if (pedal >= 0 && moving)
                pedals.back().length += moving * note.length;
        } else if (tag.startsWith("beamnumber=") && value == "end")
            beamOpen = true;
        else if (tag.startsWith("tied"))
            (quoted(0) == "stop" ? note.tieEnd : note.tieStart) = true;
        else if (tag.startsWith("slur") && quoted(1) != "start" && quoted(1) != "stop")
            fail(line);
        else if (tag.startsWith("pedal")) {
            if (quoted(1) != "yes")
                fail(line);
            pedal = quoted(0) == "start" ? at : -1;
            if (pedal >= 0)
                pedals.push_back({start + at, 89, 0});
        } else if (tag.startsWith("dynamics"))
            marked = true;
        else if (tag == "/direction")
            marked = false;
        else if (tag == "staff") {
            note.staff = number() - 1;
            if (!marked && (note.alter || note.natural))
                alters[note.staff][note.step] = note.alter;
        } else if (tag == "/note")
            endNote();
        else if (tag == "/measure") {
            if (at != 1024 / beatType * beats)
                fail("the measure's length");
            if (pedal >= 0)
                fail("a pedal over the bar line");
            end = start += at;
        }
    }

    void endNote()
    {
        if (note.length <= 0)
            fail("a note without length");
        const int time = start + (note.chord ? last : at);
        if (!note.chord) {
            last = at;
            at += note.length;
        }
        if (++onsets[time] > 12 || onsets.size() > 100)
            fail("too much for a row of the note table");
        if (note.rest)
            return;
        const int key = music::Pitch{note.step, note.octave, int(alters[note.staff][note.step])}.key();
        if (note.tieEnd) {
            const auto before = tied.find({note.staff, key});
            if (before == tied.end())
                return fail("a tie without beginning");
            notes[before->second].length += note.length;
            if (!note.tieStart)
                tied.erase(before);
        } else {
            if (note.tieStart)
                tied[{note.staff, key}] = notes.size();
            notes.push_back({time, key, note.length});
        }
    }

    struct {
        int step = 0, octave = 0, alter = 0, length = 0, staff = 0;
        bool natural = false, rest = false, chord = false, tieStart = false, tieEnd = false;
    } note;
    int alters[2][7] = {};
    int rows = 0, width = 0, beats = 4, beatType = 4, fifths = 0, moving = 0, start = 0, at = 0, last = 0, pedal = -1;
    bool attributes = false, beamOpen = false, marked = false;
    std::map<std::pair<int, int>, size_t> tied;
    std::map<int, int> onsets;
};

std::vector<QK::Piano::Communication::Models::PlayKey> readPlayText(const QByteArray &text)
{
    std::vector<std::string> lines;
    for (const QByteArray &line : text.split('\n'))
        if (!line.isEmpty())
            lines.push_back(line.toStdString());
    return QK::Piano::Communication::Models::PlayFile::GetPlayDataByOldText(lines);
}

}

TEST(Notation, RefusesWhatDoesNotAddUp)
{
    for (const char *lines : {
             "R !p! C8\nL !p! c7",    // short
             "R !p! C8\nL !p! c8c",   // long
             "R !p! C8|C8\nL !p! c8", // hands of different length
             "R !p! C5z3\nL !p! c8",  // no such note
             "R !p! C8&C4\nL !p! c8", // a second voice that ends early
             "R !p! C4-D4\nL !p! c8", // ties
             "R !p! C8-\nL !p! c8",
             "R !p! (C8\nL !p! c8", // slurs
             "R !p! (C4E2C2)\nL !p! c8",
             "R !p! C8|=1-2\nL !p! c8|c8", // copies
             "R !p! C8\nL !p! c8\nmeter=3/4\nR =1-1\nL c6",
             "R !p! C8\nL !p! c8|\nkey=x tune=1\nR C8", // settings
             "R C8\nL !p! c8",                          // no dynamic
             "R !p! [CH]8\nL !p! c8",
             "R !p! [CE",
             "R !p",
         })
        EXPECT_THROW(piece(lines), std::invalid_argument) << lines;
}

TEST(Notation, MeansTheseKeys)
{
    using music::Stroke;
    // 120 a quarter: an eighth lasts 250 ms
    const auto keys = [](const QString &lines) {
        std::vector<std::pair<int, int>> keys;
        for (const Stroke &s : music::play(piece("tempo=120 " + lines)))
            keys.push_back({s.time, s.key});
        return keys;
    };
    using Keys = std::vector<std::pair<int, int>>;
    EXPECT_EQ(keys("key=1\nR !p! F2=F2F2f2|F8\nL !p! z8|C8"),
              (Keys{{0, 46}, {500, 45}, {1000, 45}, {1500, 58}, {2000, 16}, {2000, 46}}));
    EXPECT_EQ(keys("key=-2\nR !p! {B^cB}[B,d]2-[B,d]4\nL !p! z8"), (Keys{{0, 50}, {167, 53}, {333, 50}, {500, 38}, {500, 54}}));
    EXPECT_EQ(keys("meter=1/4\nR !p! C2|=1-1'\nL !p! *z/c3/2&C2|z2"), (Keys{{0, 16}, {0, 40}, {125, 28}, {195, 89}, {500, 52}}));
}

TEST(Player, ReleasesAKeyBeforeItIsStruckAgain)
{
    const auto strokes = music::play(piece("tempo=120\nR !p! (C2C2D2)E2\nL !p! c'8"));
    std::map<int, music::Stroke> byTime;
    for (const music::Stroke &s : strokes)
        byTime[s.time] = s;
    EXPECT_EQ(strokes.size(), 4u); // both hands begin on one key
    EXPECT_LT(byTime[0].length, 500);
    EXPECT_EQ(byTime[500].length, 500);
}

// What the app reads from a score text, the play text read by the app's own reader, and the form of the text.
TEST(Songs, ScoreAndPlayTextHoldTheSameNotes)
{
    for (const music::Song &song : songs()) {
        SCOPED_TRACE(song.record.Title.toStdString());
        const Reader score(song.score);
        ASSERT_EQ(score.error, "");
        const auto ms = [&](int units) { return int(std::lround(units * score.unitMs)); };

        std::vector<Reader::Note> notes = score.notes, played;
        for (Reader::Note &n : notes)
            n = {ms(n.time), n.key, ms(n.length)};
        for (const Reader::Note &n : score.pedals)
            notes.push_back({ms(n.time + 100), 89, ms(n.length - 100)});
        std::sort(notes.begin(), notes.end());
        const auto same = std::ranges::unique(notes, [](auto &a, auto &b) { return a.key == b.key && a.time == b.time; });
        notes.erase(same.begin(), same.end());
        for (const auto &key : readPlayText(song.playText)) {
            EXPECT_GE(key.Dynamics, 40);
            EXPECT_LE(key.Dynamics, 400);
            played.push_back({int(key.Time), key.KeyId(), key.Length});
        }
        std::sort(played.begin(), played.end());

        ASSERT_EQ(played.size(), notes.size());
        for (size_t i = 0; i < notes.size(); ++i) {
            ASSERT_EQ(played[i].key, notes[i].key) << notes[i].time << " ms";
            ASSERT_NEAR(played[i].time, notes[i].time, 2); // the score rounds triplets to whole units
            ASSERT_GT(played[i].length, 30) << notes[i].time << " ms";
            ASSERT_LE(played[i].length, notes[i].length + 3) << notes[i].time << " ms";
        }
        EXPECT_EQ(song.record.EndTime, ms(score.end));
    }
}

TEST(Songs, FillTheCatalogueAndTheTextbooks)
{
    std::map<QString, int> tags, chapters;
    std::set<int> levels;
    std::set<QString> titles, numbers;
    int catalogue = 0;
    for (const music::Song &song : songs()) {
        SCOPED_TRACE(song.record.Title.toStdString());
        EXPECT_TRUE(titles.insert(song.record.Title).second);
        EXPECT_TRUE(numbers.insert(song.record.SID).second);
        EXPECT_FALSE(song.record.Composer.isEmpty());
        EXPECT_GT(song.record.EndTime, 5000);
        const QImage poster = QImage::fromData(song.poster, "JPEG");
        EXPECT_EQ(poster.size(), QSize(512, 512));
        if (song.chapter.isEmpty()) {
            ++catalogue;
            levels.insert(song.record.Level);
            for (const QString &tag : song.record.Tags.split(','))
                ++tags[tag];
        } else
            ++chapters[song.record.BaseType + '/' + song.chapter];
    }
    EXPECT_GE(catalogue, 24);
    EXPECT_EQ(levels, (std::set{1, 2, 3, 4}));
    EXPECT_EQ(tags.size(), 7u);
    for (const char *tag : {"pop-hits", "classical-music", "most-popular", "film-tv", "games", "asian-pop", "autoplay"})
        EXPECT_GE(tags[tag], 3) << tag;

    EXPECT_EQ(music::textbooks().size(), 9);
    size_t listed = 0;
    for (const auto &book : music::textbooks()) {
        const QList<QString> names = book.Chapter->isEmpty() ? QList<QString>{"0"} : *book.Chapter;
        for (const QString &name : names)
            EXPECT_GE(chapters[book.Name + '/' + name], 2) << name.toStdString();
        listed += names.size();
    }
    EXPECT_EQ(listed, chapters.size());
}

TEST(Songs, ScalesAreFingeredWithNoThumbOnABlackKey)
{
    const std::set blackKeys{0, 2, 5, 7, 10}; // of a key's number modulo 12
    int scales = 0;
    for (const auto &record : music::records()) {
        if (!record.Title.endsWith("调音阶"))
            continue;
        ++scales;
        const music::Piece scale = music::pieceOf(record.SID).value();
        for (const music::Bar &bar : scale.bars)
            for (const music::Voices &hand : bar.hands)
                for (const music::Event &note : hand[0])
                    EXPECT_GE(note.finger, blackKeys.contains(note.pitches[0].key() % 12) ? 2 : 1) << record.Title.toStdString();
    }
    EXPECT_EQ(scales, 24);
}
