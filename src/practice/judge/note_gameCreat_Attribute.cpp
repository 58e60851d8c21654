#include "practice/judge/note_gameCreat_Attribute.h"

#include <map>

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

PlayedNote noteCreat1(float x, int keyNum, int alter, bool same, const StaffReading &staves)
{
    const int place = keyNumChange(keyNum), shift = same ? staves.upHight8 : staves.downHight8;
    const int stepsAboveC = place / 10 - (shift > 0 ? 31 : shift < 0 ? 17 : 24) - (place % 10 ? 0 : alter);
    const int heightOfC = same ? (staves.upperClef == 'G' ? 30 : 150) : (staves.lowerClef == 'G' ? -150 : -30);
    const bool isCrossed = staves.upperClef == 'F' && staves.lowerClef == 'G';
    return {.keyCode = keyNum, .x = x, .y = isCrossed ? 0 : float(10 * stepsAboveC + heightOfC), .alter = alter};
}

std::vector<std::vector<PlayedNote>> calculatePlayNoteSendNum(const std::vector<PlayedNote> &notes)
{
    std::map<float, std::vector<PlayedNote>> byOnset;
    for (const PlayedNote &note : notes)
        if (note.actualDuration != 0)
            byOnset[note.sumDuration].push_back(note);
    std::vector<std::vector<PlayedNote>> groups;
    for (auto &[onset, group] : byOnset)
        groups.push_back(std::move(group));
    return groups;
}
