#pragma once
// Letters, keys and key signatures.
#include <array>

namespace score {

/// C is 0, B is 6; anything that is no letter counts as C.
constexpr int typeToNum(char step) { return step >= 'A' && step <= 'G' ? (step - 'A' + 5) % 7 : 0; }

/// The piano key of a pitch: A0 is 1, middle C 40. It may lie outside the keyboard.
constexpr int statveTokeyNum(char step, int octave, int alter)
{
    constexpr int offsets[] = {-8, -6, -4, -3, -1, 1, 3};
    return 12 * octave + offsets[typeToNum(step)] + alter;
}

/// What a key signature of -7 to 7 fifths does to each letter, from C.
constexpr std::array<int, 7> fifthsTofifth(int fifths)
{
    constexpr int sharpOrder[] = {3, 0, 4, 1, 5, 2, 6};
    std::array<int, 7> alters{};
    for (int i = 0; i < 7; ++i)
        alters[sharpOrder[i]] = i < fifths ? 1 : 6 - i < -fifths ? -1 : 0;
    return alters;
}

/// What dots add to a length.
constexpr double dotTime(double numTime, int dotNum)
{
    double added = 0;
    for (int i = 0; i < dotNum; ++i)
        added += numTime /= 2;
    return added;
}

}
