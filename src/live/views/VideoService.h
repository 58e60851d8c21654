#pragma once
#include "live/rtc/Cloud.h"

/// The app's one rtc::Cloud, on the device's camera and microphone. It costs nothing until it is first used.
class VideoService {
public:
    static rtc::Cloud &get();

    /// For tests: another takes its place for as long as this lives. Make it before the scenes that use the service.
    class Replacement {
    public:
        explicit Replacement(rtc::Cloud &cloud);
        Replacement(const Replacement &) = delete;
        ~Replacement();
    };
};
