#pragma once
#include "practice/judge/Chart.h"

#include <array>
#include <string>

/// The scores of a run, 0 to 99 each.
struct Grade {
    int Grades_1 = 0; ///< dynamics
    int Grades_2 = 0; ///< right notes
    int Grades_3 = 0; ///< right note values
    /// The parts of the song's notes that were right, 0 to 1, in the same order.
    std::array<float, 3> ratios{};

    int sum() const { return Grades_1 + Grades_2 + Grades_3; }
    int Grades() const { return sum() / 3; }
    /// "SSS" down to "D".
    std::string letter() const;
    /// Which of the three pictures goes with the letter; 0 is the best.
    int picture() const { return sum() >= 240 ? 0 : sum() >= 180 ? 1 : 2; }

    /// One score from a count and the number of notes.
    static int defenCount(int trueNum, int sunNum);
};

/// What a run has earned. Every note of the chart counts, also one that the pupil never came to, and is credited once.
class Tally {
public:
    explicit Tally(const Chart &chart) : m_chart(chart), m_notes(chart.notes().size()) {}

    void reset() { m_notes.assign(m_chart.notes().size(), {}); }
    /// The playhead has come to the note, and it was the pupil's to play.
    void meet(int note) { m_notes[note].met = true; }
    /// The note belongs to the hand that rests and was filled in for the pupil.
    void fillIn(int note) { m_notes[note].filledIn = true; }
    void creditKey(int note, int power);
    void creditValue(int note) { m_notes[note].valueRight = true; }
    /// Only what this tally of a single go has for the note counts. False if it was played and is missed by that.
    bool take(int note, const Tally &other);

    int noteNum() const { return int(m_notes.size()); }
    /// No note was skipped or left to the piano.
    bool isWhole() const;
    /// Notes that were played count as missed, since others that belong to them went better in another go.
    bool leavesOut() const;
    int creatNoteTrueNum() const;
    int creatNoteTypeTrue() const;
    Grade grade() const;
    /// What the note has earned: one point for the key, one for its value.
    int points(int note) const { return (m_notes[note].power > 0) + m_notes[note].valueRight; }

private:
    struct Credit {
        bool met = false, filledIn = false, valueRight = false, leftOut = false;
        int power = 0; // of the first right key; 0 while there is none
    };
    int rightForces() const;

    const Chart &m_chart;
    std::vector<Credit> m_notes;
};
