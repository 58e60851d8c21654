#pragma once
#include "base/Event.h"
#include "piano/Models.h"

namespace QK::Piano::Communication::Manager {

/// The piano plays keys from elsewhere: a live class or a recording. They are sent with
/// PianoGateway::SendLiveKey(); this service keeps the piano's timeline. Events come on the receive thread.
class Piano_Live {
public:
    static inline base::Event<const std::vector<uint16_t> &> LiveKeySaveOK;
    static inline base::Event<const std::vector<uint16_t> &> LiveKeyExecOK;
    static inline base::Event<const std::vector<uint16_t> &> LiveReissue;
    static inline base::Event<> LiveKeyClearOK;
    static inline base::Event<> LiveAlignTimeOK;
    static inline base::Event<> LiveStartOK;
    static inline base::Event<> LiveStopOK;

    static void Init();
    /// The piano's timeline runs from this reading (ms) on.
    static void Start(uint32_t timeline);
    /// Compares with the source's timeline and aligns the piano on the third miss in a row; or at once.
    static void AlignTime(uint32_t timeline, bool align);
    static void Clear();
    static void Stop();
    /// Leaves the mode in a second and closes the relay link, unless another session has begun by then.
    static void QuitLive();

    static uint32_t TimeLine();
    /// Due more than a second ago. Nothing is late before Start().
    static bool isLate(const Models::LiveKey &key);
    static bool ServerIsConected();

    static void Handle(const Models::Instruct &instruct);
};

}
