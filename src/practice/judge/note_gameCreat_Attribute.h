#pragma once
#include <string>
#include <vector>

/// A played note: one key that the pupil struck, as it is judged, drawn on the staff and saved.
struct note_gameCreat_Attribute {
    static constexpr float MeasureWidth = 1400;

    int keyCode = 0;
    int power = 0;       ///< in the piano's raw units; 0 for a stand-in for a note of the hand that rests
    bool isSure = false; ///< it hit a note of the staff
    int tagetNote = -1;  ///< that note in the chart
    bool isValueRight = false;
    int typeNum = 0;        ///< the value it was held for: 1 whole, 2 half ... 64; 0 while that isn't known
    float noteTime = 0;     ///< seconds it was held; 0 while it is down
    int go = 0;             ///< the one of this run that it belongs to; 0 for none
    double DGStatrLine = 0; ///< the piano's clock when it went down, ms
    double sumDuration = 0; ///< where the playhead was then; 256 to a quarter note
    float actualDuration = 0;

    int staveNum = 0; ///< its measure, from 1
    float beats = 0, beat_type = 0, beatNum = 0;

    /// Its place in its measure as saved results tell it, the same on every screen: x by savedX; y is 10 to a step of the
    /// staff, with the upper staff's lines at 50 to 130 and the lower one's at -130 to -50.
    float x = 0, y = 0;
    bool isStemUp = true;
    int alter = 0; ///< the sign before it: 1 sharp, -1 flat

    double time() const { return sumDuration / 256.0; }
};
using PlayedNote = note_gameCreat_Attribute;

/// The value (1 whole, 2 half ... 64) of a key that was held for so long.
int valueOfHold(double heldSeconds, double tempoBpm);

/// 10 times the key's place among the white keys (A0 is 1), plus 1 for a black key, which counts as the white one below.
int keyNumChange(int keyNum);
/// The name of a white key by that place: "c1" for middle C.
std::string numToString(int num);

/// How a row's two staves read: their clefs ('G' or 'F') and by how much they sound above what is written.
struct StaffReading {
    char upperClef = 'G', lowerClef = 'F';
    int upHight8 = 0, downHight8 = 0;
};
/// A played note at its key's own place on the upper staff (`same`) or the lower. Under an F clef over a G clef its
/// height is 0. Nothing calls it: the sheet chooses the staff.
PlayedNote noteCreat1(float x, int keyNum, int alter, bool same, const StaffReading &staves = {});

/// The notes that were let go, grouped by where they began, in the order of the song.
std::vector<std::vector<PlayedNote>> calculatePlayNoteSendNum(const std::vector<PlayedNote> &notes);
