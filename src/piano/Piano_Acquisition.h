#pragma once
#include "base/Event.h"
#include "piano/Models.h"

#include <optional>

namespace QK::Piano::Communication::Manager {

/// The piano reports every key played on it. While the relay of a live class is connected, the keys go there too.
/// Events come on the receive thread: don't keep it waiting.
class Piano_Acquisition {
public:
    static inline base::Event<const std::vector<Models::LiveKey> &> ReciveKeys;
    static inline base::Event<> AcquisitionStartOK;
    static inline base::Event<> AcquisitionClearOK;
    static inline base::Event<> AcquisitionStopOK;
    static inline base::Event<uint32_t> AcquisitionAlignTimeOK; ///< the piano's timeline in ms

    /// Asks for the work mode; keys come once the piano has confirmed it and Start() was called.
    static void Init();
    static void Start();
    static void Stop();
    static void Clear();
    static void AlignTime();
    /// Leaves the mode in a second and closes the relay link, unless another session has begun by then.
    static void QuitAcquisition();

    /// The piano's timeline now, in ms; the greatest number between Start() and the next alignment.
    static uint32_t TimeLine();
    /// The newest key for each slot "id modulo 12800".
    static std::vector<std::optional<Models::LiveKey>> LiveKeys();
    /// The keys since the last Clear(), in order; the newest 12800 of them.
    static std::vector<Models::LiveKey> PressKeys();
    static bool ServerIsConected();

    static void Handle(const Models::Instruct &instruct);
};

}
