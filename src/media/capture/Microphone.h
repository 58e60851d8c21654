#pragma once
#include "base/Cancel.h"
#include "media/capture/Samples.h"

#include <functional>

/// The device's microphone, or what stands in for it (StandIn.h), for as long as this lives. Without one, nothing is heard.
class Microphone {
public:
    /// `hear` is called on another thread, perhaps once more after the destructor: it must own what it uses.
    explicit Microphone(std::function<void(capture::Sound)> hear);
    Microphone(const Microphone &) = delete;
    ~Microphone() { m_stop.cancel(); }

private:
    base::CancelToken m_stop;
};
