#pragma once
#include "base/Event.h"
#include "engine/Routine.h"

#include <QString>

#include <atomic>

namespace game5_Play {

/// What others see of the creation editor, scene "game5".
class game5 {
public:
    static constexpr const char *SceneName = "game5";

    /// Goes from the main scene into the editor, turning the screen: `startRoutine(game5::enter())`. The editor opens the
    /// draft in `CreationPosters::PlayCreation`, or a new work when there is none. It takes over the piano's prompts for
    /// as long as it lives.
    static Routine enter();

    /// The roll's time under the time pointer, in seconds. The piano's thread reads it too.
    static inline std::atomic<double> ShowTime = 0;
    /// The picture library raises it with the server path of the picture that was chosen as the work's cover.
    static inline base::Event<QString> updatePoster_event;
};

}

using game5_Play::game5;
