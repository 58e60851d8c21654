#pragma once
#include "base/Event.h"
#include "piano/Models.h"

#include <atomic>

namespace QK::Piano::Communication::Manager {

/// Finds pianos by the datagrams with which they announce themselves.
class ScanPiano {
public:
    /// UDP port of the announcements. 0 takes a free one at the next start and puts its number here.
    static inline std::atomic<uint16_t> Port{5077};
    /// TCP port on which announced pianos take the app: an announcement doesn't name it.
    static inline std::atomic<uint16_t> PianoPort{Models::QKPiano::DefaultPort};

    /// Once for each announcement, on the listener's thread.
    static inline base::Event<const Models::QKPiano &> Show_ScanPiano;

    static void StartScanPianos(bool scaning);
    static bool Scaning();
    static void AddScanPiano(const Models::DiscoveryRecord &data);
};

}
