#pragma once

/// Where the 88 keys lie. Keys count from A0 = 1; places are fractions of the keyboard's width.
namespace KeyLayout {

constexpr int KeyCount = 88, WhiteCount = 52, MiddleC = 40;
constexpr double WhiteWidth = 1.0 / WhiteCount, BlackWidth = 0.62 * WhiteWidth;
constexpr double BlackLength = 0.62; ///< of a white key's

constexpr bool isKey(int key) { return key >= 1 && key <= KeyCount; }
/// 0 for C to 11 for B.
constexpr int pitchClass(int key) { return (key + 8) % 12; }
constexpr int octave(int key) { return (key + 8) / 12; }
constexpr bool isBlack(int key) { return (0b0101'0100'1010 >> pitchClass(key)) & 1; }

/// How many white keys lie to the left of the key.
constexpr int whitesBelow(int key)
{
    constexpr int InOctave[] = {0, 1, 1, 2, 2, 3, 4, 4, 5, 5, 6, 6};
    return 7 * octave(key) + InOctave[pitchClass(key)] - 5;
}

constexpr double width(int key) { return isBlack(key) ? BlackWidth : WhiteWidth; }

constexpr double left(int key)
{
    // As on a real piano, the outer black keys of a group stand a little apart.
    constexpr double Shift[] = {0, -0.08, 0, 0.08, 0, 0, -0.1, 0, 0, 0, 0.1, 0};
    return (whitesBelow(key) + Shift[pitchClass(key)]) * WhiteWidth - (isBlack(key) ? BlackWidth / 2 : 0);
}

constexpr double centre(int key) { return left(key) + width(key) / 2; }

}
