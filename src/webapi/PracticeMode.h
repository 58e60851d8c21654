#pragma once

/// How a song is practised, and what each way does.
struct PracticeMode {
    /// Homework cards carry these numbers.
    enum Number { Automatic, Follow, Free, GradedHomework };

    const char *name;
    const char *title;          ///< above the staff, where it can't be taken for the switch to auto-play
    bool hearsKeys = false;     ///< else it replays a run
    bool waitsForKeys = false;  ///< the playhead passes no note before its keys have gone down
    bool measuresTempo = false; ///< the playhead goes from key to key, at the pupil's own tempo

    static const PracticeMode &of(Number number);
    /// The name of the mode that a homework card asks for; "" when it asks for none.
    static const char *askedName(int number) { return number >= Automatic && number <= Free ? of(Number(number)).name : ""; }
};

inline const PracticeMode &PracticeMode::of(Number number)
{
    static constexpr PracticeMode modes[] = {
        {.name = "自动", .title = "自动走谱", .hearsKeys = true},
        {.name = "跟弹", .title = "跟弹模式", .hearsKeys = true, .waitsForKeys = true},
        {.name = "自由", .title = "自由模式", .hearsKeys = true, .waitsForKeys = true, .measuresTempo = true},
        {.name = "作业回放", .title = "作业回放"},
    };
    return modes[number];
}
