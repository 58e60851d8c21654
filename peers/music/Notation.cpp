// The notation that our songs are written in:
//
//   Title; composer; year (0: unknown); level; tags; picture
//   key=-1 meter=3/4 tempo=90          key in sharps (flats below zero). Also between lines, for the bars after it
//   unit=16                            of the lengths (8 by default: an eighth)
//   def Am Aeac                        $Am in the lines below stands for this text
//   R !mp! C2 ^FG | [CEG]8             bars of the right hand
//   L !p<! C4 c4 | !mp! c8             bars of the left hand
//
// C to B is the octave from middle C for the right hand and two octaves lower for the left; c to b the next one,
// ' and , shift by another. ^ _ = before a note hold to the end of the bar. A number after it multiplies the unit,
// /2 or / divides it. z is a rest, [ ] a chord, - ties to what follows, ( ) slurs, { } holds triplets, & starts
// another voice from the beginning of the bar. Before a note: . staccato, > accent, * pedal down (until the next *
// or the end of the bar), !3! a finger, !mf! a dynamic, !p<! and !f>! one that changes until the next one.
// =1-8 stands for a copy of the hand's bars 1 to 8 without their dynamics, =1-8' for one an octave higher.
#include "Piece.h"

#include <QtCore/QHash>
#include <QtCore/QRegularExpression>
#include <QtCore/QStringList>
#include <algorithm>
#include <optional>
#include <stdexcept>
#include <utility>

namespace music {
namespace {

class Parser {
public:
    Piece parse(const QString &text)
    {
        const QStringList lines = text.trimmed().split('\n');
        const QStringList head = lines[0].split(';');
        if (head.size() != 6)
            fail("the first line has six parts");
        piece.title = head[0].trimmed();
        piece.composer = head[1].trimmed();
        piece.year = head[2].toInt();
        piece.level = head[3].toInt();
        piece.tags = head[4].trimmed();
        piece.picture = head[5].trimmed();
        for (const QString &line : lines.mid(1)) {
            if (line.startsWith("R "))
                readBars(0, line.mid(2));
            else if (line.startsWith("L "))
                readBars(1, line.mid(2));
            else if (line.startsWith("def "))
                texts[line.section(' ', 1, 1)] = line.section(' ', 2);
            else
                readSettings(line);
        }
        if (bars[0].size() != bars[1].size() || bars[0].empty())
            fail("the hands have different numbers of bars");
        for (size_t i = 0; i < bars[0].size(); ++i) {
            piece.bars.push_back(signatures[i]);
            piece.bars[i].hands = {bars[0][i], bars[1][i]};
        }
        for (hand = 0; hand < 2; ++hand)
            if (slur[hand] || std::ranges::any_of(tied[hand], [](const auto &t) { return !t.empty(); }))
                fail("a tie or slur without end");
        return piece;
    }

private:
    [[noreturn]] void fail(const char *what) const
    {
        throw std::invalid_argument(QString("%1, %2 hand, bar %3: %4 (before \"%5\")")
                                        .arg(piece.title)
                                        .arg(hand ? "left" : "right")
                                        .arg(bars[hand].size() + 1)
                                        .arg(what, s.mid(at, 20))
                                        .toStdString());
    }

    void readSettings(const QString &line)
    {
        for (const QString &word : line.split(' ', Qt::SkipEmptyParts)) {
            const QString name = word.section('=', 0, 0), value = word.section('=', 1);
            if ((name == "key" || name == "meter") && bars[0].size() != bars[1].size())
                fail("a change between the hands");
            if (name == "key")
                signature.fifths = value.toInt();
            else if (name == "tempo")
                piece.tempo = value.toInt();
            else if (name == "unit")
                unit = 4 * Quarter / value.toInt();
            else if (name == "meter") {
                signature.beats = value.section('/', 0, 0).toInt();
                signature.beatType = value.section('/', 1).toInt();
            } else
                fail("unknown setting");
        }
    }

    void readBars(int ofHand, const QString &text)
    {
        static const QRegularExpression name("\\$(\\w+)");
        hand = ofHand;
        s = text;
        at = 0;
        for (QRegularExpressionMatch m; (m = name.match(s)).hasMatch();) {
            if (!texts.contains(m.captured(1)))
                fail("unknown name after $");
            s.replace(m.capturedStart(), m.capturedLength(), texts[m.captured(1)]);
        }
        startBar();
        while (at < s.size()) {
            if (take('|'))
                endBar();
            else if (s[at] == '=' && at + 1 < s.size() && s[at + 1].isDigit())
                copyBars();
            else
                readMark();
        }
        endBar();
    }

    void startBar()
    {
        voices = {{}};
        time = 0;
        next = {};
        accidentals.clear();
    }

    void endBar()
    {
        if (voices.size() == 1 && voices[0].empty())
            return; // at the end of a line, or after a copy
        checkVoice();
        if (next.slurStart || next.triplet || !next.dynamic.isEmpty())
            fail("a mark without its note");
        addBar(voices);
        startBar();
    }

    void checkVoice() const
    {
        if (time != signature.length())
            fail(time < signature.length() ? "the bar is too short" : "the bar is too long");
    }

    void addBar(const Voices &bar)
    {
        if (bars[hand].empty() && bar[0][0].dynamic.isEmpty())
            fail("a hand starts without dynamic");
        checkJoins(bar);
        bars[hand].push_back(bar);
        if (bars[hand].size() > signatures.size())
            signatures.push_back(signature);
    }

    void copyBars()
    {
        if (!voices[0].empty())
            fail("a copy within a bar");
        ++at;
        const size_t first = number();
        if (!take('-'))
            fail("a copy names its first and last bar");
        const size_t last = number();
        const int octaves = take('\'') ? 1 : take(',') ? -1 : 0;
        if (first < 1 || last > bars[hand].size() || first > last)
            fail("a copy of bars that aren't there");
        for (size_t i = first - 1; i < last; ++i) {
            Voices bar = bars[hand][i];
            time = bar[0].back().start + bar[0].back().length;
            checkVoice();
            for (Voice &voice : bar)
                for (Event &event : voice) {
                    for (Pitch &pitch : event.pitches)
                        pitch.octave += octaves;
                    event.dynamic = std::exchange(next.dynamic, {});
                    event.wedge = std::exchange(next.wedge, 0);
                }
            addBar(bar);
        }
        startBar();
    }

    void readMark()
    {
        const QChar c = s[at++];
        if (c == ' ')
            return;
        if (c == '(')
            next.slurStart = true;
        else if (c == '.')
            next.staccato = true;
        else if (c == '>')
            next.accent = true;
        else if (c == '*')
            next.pedal = true;
        else if (c == '!')
            readWord();
        else if (c == '{')
            next.triplet = next.tripletStart = true;
        else if (c == '&') {
            checkVoice();
            voices.emplace_back();
            time = 0;
        } else if (c == '-' || c == ')' || c == '}') {
            if (voices.back().empty())
                fail("a mark after no note");
            Event &last = voices.back().back();
            if (c == '-')
                last.tie = true;
            else if (c == ')')
                last.slurEnd = true;
            else {
                last.tripletEnd = true;
                next.triplet = false;
            }
        } else {
            --at;
            readEvent();
        }
    }

    void readWord()
    {
        const int end = s.indexOf('!', at);
        if (end < 0)
            fail("a word without end");
        QString word = s.mid(at, end - at);
        at = end + 1;
        if (const int finger = word.toInt()) {
            next.finger = finger;
            return;
        }
        if (word.endsWith('<') || word.endsWith('>')) {
            next.wedge = word.endsWith('<') ? 1 : -1;
            word.chop(1);
        }
        if (!QStringList{"pp", "p", "mp", "mf", "f", "ff"}.contains(word))
            fail("unknown word");
        next.dynamic = word.toLatin1();
    }

    void readEvent()
    {
        Event event = next;
        if (take('[')) {
            while (!take(']'))
                event.pitches.push_back(readPitch());
            std::ranges::sort(event.pitches, {}, &Pitch::key);
        } else if (!take('z'))
            event.pitches.push_back(readPitch());
        event.start = time;
        event.length = unit * std::max(number(), 1);
        if (take('/'))
            event.length /= std::max(number(), 2);
        findValue(event);
        if (event.triplet)
            event.length = event.length * 2 / 3;
        time += event.length;
        next = {};
        next.triplet = event.triplet;
        voices.back().push_back(std::move(event));
    }

    Pitch readPitch()
    {
        int accidental = 9;
        if (take('^'))
            accidental = 1;
        else if (take('_'))
            accidental = -1;
        else if (take('='))
            accidental = 0;
        const QChar c = at < s.size() ? s[at++] : QChar();
        const int step = QStringView(u"CDEFGAB").indexOf(c.toUpper());
        if (step < 0)
            fail("not a note");
        Pitch pitch{step, (hand ? 2 : 4) + c.isLower(), 0};
        while (take('\''))
            ++pitch.octave;
        while (take(','))
            --pitch.octave;
        if (accidental != 9)
            accidentals[pitch.height()] = accidental;
        pitch.alter = accidentals.value(pitch.height(), keyAlter(signature.fifths, step));
        if (pitch.key() < 1 || pitch.key() > 88)
            fail("not on the piano");
        return pitch;
    }

    void findValue(Event &event) const
    {
        if (event.pitches.empty() && event.length == signature.length())
            return; // a whole rest fills a bar of any length
        for (event.value = 0; event.value <= 4; ++event.value)
            for (event.dots = 0; event.dots <= 1; ++event.dots) {
                const int plain = 4 * Quarter >> event.value;
                if (event.length == plain + event.dots * plain / 2)
                    return;
            }
        fail("no single note has this length");
    }

    /// Ties must reach the same notes, slurs another one: the app takes a slur between equal keys for a tie.
    void checkJoins(const Voices &bar)
    {
        tied[hand].resize(std::max(tied[hand].size(), bar.size()));
        for (size_t voice = 0; voice < bar.size(); ++voice)
            for (const Event &event : bar[voice]) {
                std::vector<Pitch> &waiting = tied[hand][voice];
                for (const Pitch &pitch : waiting)
                    if (std::ranges::find(event.pitches, pitch) == event.pitches.end())
                        fail("a tie to another note");
                waiting = event.tie ? event.pitches : std::vector<Pitch>();
                if ((event.slurStart || event.slurEnd) && event.pitches.empty())
                    fail("a slur at a rest");
                if (event.slurEnd && !slur[hand])
                    fail("a slur ends that never began");
                if (event.slurEnd && *std::exchange(slur[hand], {}) == event.pitches[0])
                    fail("a slur between equal notes");
                if (event.slurStart && slur[hand])
                    fail("a slur within a slur");
                if (event.slurStart)
                    slur[hand] = event.pitches[0];
            }
    }

    bool take(char c)
    {
        if (at >= s.size() || s[at] != c)
            return false;
        ++at;
        return true;
    }

    int number()
    {
        int n = 0;
        for (; at < s.size() && s[at].isDigit(); ++at)
            n = 10 * n + s[at].digitValue();
        return n;
    }

    Piece piece;
    Bar signature;               // of the bars being read
    std::vector<Bar> signatures; // of each bar read
    std::vector<Voices> bars[2];
    std::vector<std::vector<Pitch>> tied[2]; // by voice: what the next note must hold
    std::optional<Pitch> slur[2];
    QHash<QString, QString> texts;
    int unit = Quarter / 2;

    int hand = 0;
    QString s;
    int at = 0;
    Voices voices; // the bar being read
    int time = 0;
    Event next;                  // marks waiting for their note
    QHash<int, int> accidentals; // by height
};

}

Piece parse(const QString &text) { return Parser().parse(text); }

}
