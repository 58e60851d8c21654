#pragma once
#include "practice/score/Score.h"

/// The moles of a song: for each note of the upper staff, in the file's order, where and when its mole comes up.
struct MousexmlRead1 {
    static constexpr int HoleCount = 21; ///< the white keys from C3 to B5
    static constexpr double BPM = 20;    ///< whatever the score says

    std::vector<int> Holenum;     ///< 0 to 20; -1 for a note without a hole, at which the game ends
    std::vector<double> time;     ///< onset, in seconds from the start of the game
    std::vector<double> survival; ///< the note's length in seconds

    MousexmlRead1() = default;
    explicit MousexmlRead1(const score::Score &score);

    /// -1 past the end of the song.
    int holeAt(int index) const { return index < int(Holenum.size()) ? Holenum[index] : -1; }
};
