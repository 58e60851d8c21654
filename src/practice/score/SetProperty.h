#pragma once
// The play settings as plain records. Those in force are in `Game4Configure`.
#include "TimeLine.h"

/// The force table: a step for each dynamic mark (a fifth of its force), and an extra for each note letter.
struct PowerList {
    int FFF = 70, FF = 50, SF = 60, F = 40, MF = 30, MP = 20, P = 13, PP = 10, PPP = 2;
    int MAXPower = 350, MinPower = 80; ///< these two, `SF` and the slider are stored and shown but enter no force
    double PowerSliderNum = 0;
    int Left3 = 15, Left2 = 10, Left1 = 5, Central = 0, Right1 = 5, Right2 = 10, Right3 = 15; ///< G, A, B, C, D, E, F
    bool operator==(const PowerList &) const = default;
};

struct SetProperty {
    int isMute = 0;                 ///< 1: the piano is muted, so the app sounds the pupil's keys
    int playType = 0;               ///< practised: 0 both staves, 1 the upper, 2 the lower
    int lightType = 0;              ///< 0 key lights, 1 hint lights, 2 none
    double bpm = score::DefaultBpm; ///< quarters a minute
    int zdPlayType = 0;             ///< auto-play leaves out: 0 nothing, 1 the upper staff, 2 the lower
    int zdPlayPath = 0;             ///< auto-play plays: 0 the score, 1 the pupil's notes
    int SoundType = 1;              ///< auto-play sounds from: 0 the app, 1 the piano
    PowerList powerList;
    bool operator==(const SetProperty &) const = default;

    bool autoPlaysStaff(bool isUp) const { return zdPlayType != (isUp ? 1 : 2); }
};
