#include "practice/judge/note_gameCreat_Attribute.h"

int valueOfHold(double heldSeconds, double tempoBpm)
{
    const double wholes = heldSeconds * tempoBpm / 240;
    int value = 1;
    while (value < 64 && wholes * value < 0.75)
        value *= 2;
    return value;
}

int keyNumChange(int keyNum)
{
    static constexpr int fromA[] = {10, 11, 20, 30, 31, 40, 41, 50, 60, 61, 70, 71};
    return keyNum < 1 ? 0 : (keyNum - 1) / 12 * 70 + fromA[(keyNum - 1) % 12];
}

std::string numToString(int num)
{
    if (num < 1)
        return {};
    const char letter = "GABCDEF"[num % 7];
    if (num < 17)
        return letter + std::string(num < 3 ? "2" : num < 10 ? "-2" : "-1");
    return char(letter - 'A' + 'a') + std::to_string((num - 10) / 7 - 1);
}
