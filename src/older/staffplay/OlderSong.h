#pragma once
#include "practice/score/Forces.h"
#include "practice/staff/StaffRun.h"

#include <QByteArrayList>

/// The song of the staff screen in the older text form for auto-play: a text of 80 characters for up to six notes of a
/// chord. `num` counts the chords of the whole song from 0; the piano counts them from 1 where the playhead stands.
class OlderSong {
public:
    OlderSong() = default;
    /// From the playhead on, to the loop's end if there is one. The settings choose between the score and what was played.
    OlderSong(const StaffRun &run, const score::ForceInputs &forces);

    /// The texts of a chord, one or two; none after the last.
    QByteArrayList textsOf(int num) const { return m_isPlayed ? OldZDDateSend(num) : ZDDateSend(num); }
    /// Where a chord begins, in quarters of playing time; nothing for a number that is none.
    std::optional<double> timeOf(int num) const;

    int zdPlayFirstNum = 0, zdPlayLastOneNote = -1;

private:
    struct Key {
        int key, power;
        double lengthMs;
        bool isLeftOut = false;
    };
    QByteArrayList ZDDateSend(int num) const;
    QByteArrayList OldZDDateSend(int num) const;
    QByteArrayList texts(int num, double position, const std::vector<Key> &keys, const char *secondHead) const;

    bool m_isPlayed = false;
    double zdPlayFirstDirection = 0; // the playhead's place, 256 to a quarter note
    std::shared_ptr<const score::Score> m_score;
    std::vector<int> m_powers; // of the score's notes
    std::vector<std::vector<PlayedNote>> notePlayArray;
};
