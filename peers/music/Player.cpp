#include "Piece.h"

#include <QtCore/QMap>
#include <algorithm>

namespace music {
namespace {

constexpr int Release = 30; // ms that a key needs before it can be struck again

struct Mark {
    qint64 time;
    int force, wedge;
};

std::vector<Mark> marksOf(const Piece &piece, int hand)
{
    static const QMap<QByteArray, int> forces{{"pp", 70}, {"p", 95}, {"mp", 125}, {"mf", 160}, {"f", 205}, {"ff", 260}};
    std::vector<Mark> marks;
    qint64 time = 0;
    for (const Bar &bar : piece.bars) {
        for (const Event &event : bar.hands[hand][0])
            if (!event.dynamic.isEmpty())
                marks.push_back({time + event.start, forces[event.dynamic], event.wedge});
        time += bar.length();
    }
    return marks;
}

double forceAt(const std::vector<Mark> &marks, qint64 time)
{
    const auto next = std::ranges::upper_bound(marks, time, {}, &Mark::time);
    const Mark &mark = next[-1];
    if (!mark.wedge || next == marks.end())
        return mark.force;
    return mark.force + double(next->force - mark.force) * (time - mark.time) / (next->time - mark.time);
}

class Player {
public:
    explicit Player(const Piece &piece) : piece(piece) {}

    std::vector<Stroke> play()
    {
        for (int hand = 0; hand < 2; ++hand)
            playHand(hand);
        playPedal();
        std::ranges::sort(strokes, {}, [](const Stroke &s) { return std::tuple(s.key, s.time, -s.length); });
        // hands and voices that meet on a key strike it once
        const auto same = std::ranges::unique(strokes, {}, [](const Stroke &s) { return std::pair(s.key, s.time); });
        strokes.erase(same.begin(), same.end());
        for (size_t i = 1; i < strokes.size(); ++i)
            if (Stroke &s = strokes[i - 1]; s.key == strokes[i].key)
                s.length = std::min(s.length, strokes[i].time - s.time - Release);
        std::ranges::sort(strokes);
        return std::move(strokes);
    }

private:
    void add(qint64 start, qint64 end, int key, int force)
    {
        const int time = piece.milliseconds(start);
        strokes.push_back({time, key, force, piece.milliseconds(end) - time});
    }

    void playHand(int hand)
    {
        const std::vector<Mark> marks = marksOf(piece, hand);
        QMap<std::pair<size_t, int>, std::pair<qint64, int>> tied; // voice and key: when and how it was struck
        bool slur = false;
        qint64 time = 0;
        for (const Bar &bar : piece.bars) {
            for (size_t voice = 0; voice < bar.hands[hand].size(); ++voice)
                for (const Event &event : bar.hands[hand][voice]) {
                    slur = event.slurStart || (slur && !event.slurEnd);
                    const int held = event.staccato ? event.length / 2 : slur ? event.length : event.length * 11 / 12;
                    const qint64 start = time + event.start;
                    const double weight = (hand ? 0.8 : 1) * (event.accent ? 1.3 : 1) * (event.start ? 1 : 1.06);
                    for (const Pitch &pitch : event.pitches) {
                        const std::pair place(voice, pitch.key());
                        const auto struck =
                            tied.contains(place) ? tied.take(place) : std::pair(start, int(weight * forceAt(marks, start)));
                        if (event.tie)
                            tied[place] = struck;
                        else
                            add(struck.first, start + held, pitch.key(), struck.second);
                    }
                }
            time += bar.length();
        }
    }

    void playPedal()
    {
        constexpr int Late = 300; // ticks after the notes, so that it doesn't hold the ones before
        qint64 end = 0;
        for (const Bar &bar : piece.bars)
            end += bar.length();
        for (auto bar = piece.bars.rbegin(); bar != piece.bars.rend(); ++bar) {
            const qint64 start = end - bar->length();
            const Voice &voice = bar->hands[1][0];
            for (auto event = voice.rbegin(); event != voice.rend(); ++event)
                if (event->pedal) {
                    add(start + event->start + Late, end, 89, 400);
                    end = start + event->start;
                }
            end = start;
        }
    }

    const Piece &piece;
    std::vector<Stroke> strokes;
};

}

std::vector<Stroke> play(const Piece &piece) { return Player(piece).play(); }

QByteArray playText(const std::vector<Stroke> &strokes)
{
    const auto digits = [](int number, int width) { return QByteArray::number(number).rightJustified(width, '0'); };
    QMap<int, QList<QByteArray>> codes; // by time
    for (const Stroke &s : strokes) {
        if (s.key == 89) {
            codes[s.time].append("8900" + digits(s.force, 3) + "0000");
            codes[s.time + s.length].prepend("89000000000"); // up; before it goes down anew
        } else
            codes[s.time].append(digits(s.key, 2) + "00" + digits(501 - s.force, 3) + digits(std::min(s.length, 9999), 4));
    }
    QByteArray text;
    int number = 0;
    for (auto it = codes.cbegin(); it != codes.cend(); ++it)
        for (int i = 0; i < it->size(); i += 6) { // what doesn't fit follows in a second line of the same number
            if (i % 12 == 0)
                ++number;
            const QByteArray six = it->mid(i, 6).join();
            text +=
                (i % 12 ? "ZC" : "ZD") + digits(number % 10000, 4) + digits(it.key(), 6) + six.leftJustified(66, '0') + "ZY\n";
        }
    return text;
}

}
