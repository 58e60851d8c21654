#pragma once
#include "base/Event.h"
#include "piano/Models.h"

namespace QK::Piano::Communication::Manager {

/// Sounds single keys on the piano at once; force 0 silences a key.
class Piano_DirectPlay {
public:
    /// Keys that the piano has played; on the receive thread.
    static inline base::Event<const std::vector<Models::Key> &> DirectPlayKeyExecOK;

    static void Init();
    /// Does nothing before the piano is in this mode. More than 85 keys throw std::invalid_argument.
    static void Play(std::span<const Models::Key> keys);
    /// Silences every key. One that was struck stays down until then, also in other modes.
    static void LetGo();
    static void Quit();

    static void Handle(const Models::Instruct &instruct);
};

}
