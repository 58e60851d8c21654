#pragma once
#include "piano/Piano_Acquisition.h"
#include "testing/School.h"

#include <atomic>

/// Strikes a key on the school's piano (force 0 lets go) and returns when the app has been told, without a frame: the
/// test's clock stands meanwhile, so the key is on time however busy the machine is. The KeyInput must be ready.
inline bool strike(School &school, int key, int force = 200)
{
    std::atomic<bool> arrived = false;
    const auto watch =
        QK::Piano::Communication::Manager::Piano_Acquisition::ReciveKeys.subscribe([&](auto &) { arrived = true; });
    school.piano().press(uint8_t(key), uint16_t(force));
    for (QDeadlineTimer patience(120000); !arrived && !patience.hasExpired();)
        QThread::usleep(200);
    Hands::events();
    return arrived;
}
