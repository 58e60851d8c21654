#pragma once
#include <string_view>

namespace ToolBox {

/// Key numbers of the on-screen keyboard, and conversions between key travel times and forces.
struct PianoTool {
    static constexpr int FirstBlackIndex = 100;

    /// A white key's place among the white keys (0 to 51), a black key's among the black keys plus 100.
    static int keyNumToRJkeyNum(int keyCode);
    static bool isBlack(int keyCode) { return keyNumToRJkeyNum(keyCode) >= FirstBlackIndex; }

    static float timeToPower(float time, int distrans, int keyNum, int minPower);
    /// As `timeToPower`, as a grade from 1 to 9; 0 for no time.
    static float timeToPower1(float time, int distrans, int keyNum);
    /// This piano reports forces on the scale on which it takes them, so these two change nothing.
    static float speedToPower(float power, int /*minPower*/) { return power; }
    static float PowerToSpeed(float power, int /*minpower*/) { return power; }
    /// 1 to 9.
    static int powerToPowerGrade(float power);
    /// The travel time of a key, corrected for the pair of sensors (`type`: "AB", "BB", "BA", "CC") that measured it.
    static float timeCompensate(int keyNum, float time, float distran, float AATime, float AADistran, std::string_view type);
};

}
