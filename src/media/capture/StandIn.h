#pragma once
#include <QString>

namespace capture {

/// What takes the place of camera and microphone: the section [camera] of the settings.
struct StandIn {
    static constexpr const char *TestPicture = "test";

    /// The path of a video (with its sound) or a picture, which is one camera; TestPicture, which is two; or nothing.
    QString source = {};
    bool always = false; ///< also where there are real ones
    int delayMs = 0;     ///< before its first picture, like a camera that is slow to wake

    /// For the cameras and microphones that are opened from now on. Any thread.
    static void set(const StandIn &standIn);
    static StandIn get();
};

}
