#pragma once
// A piece of music between our notation and what is made from it: the score text and the play text.
#include <QtCore/QByteArray>
#include <QtCore/QString>
#include <array>
#include <cmath>
#include <vector>

class QColor;
class QPainter;

namespace music {

constexpr int Quarter = 768; // ticks; three make one unit of the score text, so triplets stay whole

struct Pitch {
    int step = 0, octave = 4, alter = 0; // step 0 is C, octave 4 starts at middle C

    int key() const // on the piano, 1 to 88
    {
        constexpr int offset[] = {-8, -6, -4, -3, -1, 1, 3};
        return 12 * octave + offset[step] + alter;
    }
    int height() const { return 7 * octave + step; } // in steps of the staff
    bool operator==(const Pitch &) const = default;
};

/// What a key signature does to a letter: -1, 0 or 1.
inline int keyAlter(int fifths, int step)
{
    constexpr int place[] = {1, 3, 5, 0, 2, 4, 6}; // of C, D, ... in the order F C G D A E B
    return fifths > 0 ? place[step] < fifths : -(6 - place[step] < -fifths);
}

/// A note, a chord or (without pitches) a rest.
struct Event {
    std::vector<Pitch> pitches; // from low to high
    int start = 0, length = 0;  // ticks, from the start of the bar
    int value = 0, dots = 0;    // as written: value 0 is a whole note, 1 a half, 2 a quarter ...
    bool triplet = false, tripletStart = false, tripletEnd = false;
    bool tie = false, slurStart = false, slurEnd = false, staccato = false, accent = false;
    bool pedal = false; // down from here to the next pedal mark of the bar, or to its end
    int finger = 0;
    QByteArray dynamic; // "mf"
    int wedge = 0;      // from this dynamic to the next one: 1 growing, -1 falling
};

using Voice = std::vector<Event>;
using Voices = std::vector<Voice>; // of one hand in one bar; the first carries the marks

struct Bar {
    int fifths = 0, beats = 4, beatType = 4;
    std::array<Voices, 2> hands; // right, left

    int length() const { return 4 * Quarter * beats / beatType; }
};

struct Piece {
    QString title, composer, tags, picture;
    int year = 0, level = 1;
    int tempo = 100; // beats a minute, a beat being the lower number of the time signature
    std::vector<Bar> bars;

    int milliseconds(qint64 ticks) const { return int(std::lround(ticks * 15000.0 * bars[0].beatType / (Quarter * tempo))); }
};

/// Reads our notation (described in Notation.cpp). Anything that doesn't add up is std::invalid_argument.
Piece parse(const QString &text);

/// The piece as MusicXML in the form that the app's score readers take.
QByteArray engrave(const Piece &piece);

struct Stroke {
    int time = 0, key = 0, force = 0, length = 0; // ms; key 89 is the pedal, force 1 to 500

    auto operator<=>(const Stroke &) const = default;
};

/// What a piano does to play the piece, in order of time.
std::vector<Stroke> play(const Piece &piece);
QByteArray playText(const std::vector<Stroke> &strokes);

/// A square JPEG: the picture that the piece names, over its first notes.
QByteArray poster(const Piece &piece);
/// One of the posters' pictures by its name, on a field from -100 to 100.
void drawMotif(QPainter &painter, const QString &name, const QColor &accent, const QColor &ink);

}
