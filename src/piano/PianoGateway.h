#pragma once
// The app's single link to the connected piano.
#include "base/Event.h"
#include "piano/Models.h"

#include <atomic>
#include <functional>
#include <optional>
#include <system_error>

namespace QK::Piano::Communication::Manager {

/// Connects, sends, switches the work mode and measures the round trip. Nothing here waits for the piano.
/// Subscribe before ConnectPiano(): a link raises HandlePianoStarted, HandlePianoClose and HandleException only
/// if somebody listened when it connected, and without a listener on the first it hears nothing at all.
class PianoGateway {
public:
    static constexpr uint32_t CACHESIZE = 12800; ///< keys that the piano's key store holds

    /// WaitConnect exactly while no piano is connected; changes when the piano confirms a request.
    static inline std::atomic<Models::WorkModeEnum> workMode{Models::WorkModeEnum::WaitConnect};
    /// The mode last asked for on this connection.
    static inline std::atomic<Models::WorkModeEnum> tempMode{Models::WorkModeEnum::Connected};

    // In order, on pool threads.
    static inline base::Event<const Models::QKPiano &> HandlePianoStarted;
    static inline base::Event<const Models::QKPiano &> HandlePianoClose;
    static inline base::Event<const std::system_error &> HandleException;
    static inline base::Event<int> Show_Delay;   ///< round trip in ms
    static inline std::atomic<int> DelayTime{0}; ///< the last one
    static inline base::Event<const Models::Bytes &> Show_SendPiano;
    /// On the receive thread, before the frames that the bytes complete.
    static inline base::Event<const Models::Bytes &> Show_PianoReceive;

    /// Closes the link there is and opens a new one; returns at once.
    static void ConnectPiano(const Models::QKPiano &piano);
    static void DisConnectPiano();
    static bool IsConnected();
    /// The piano that is or was connected last.
    static std::optional<Models::QKPiano> CPiano();
    static std::string PianoInfo();

    /// Asks for a work mode; the last request wins. False, and nothing sent, when no piano is connected.
    static bool PlayMode(Models::WorkModeEnum mode);
    /// In a second: drop(), closes the present relay link and asks for Connected. If by then anybody has asked for
    /// a mode or connected a piano, it does none of this. drop() must not call the gateway.
    static void LeaveModeLater(std::function<void()> drop = {});
    /// The piano has confirmed the last request; nothing when the link has ended meanwhile.
    static std::optional<Models::WorkModeEnum> ModeConfirmed();
    /// Every request on this connection has had its confirmation, or no more will come: a piano may answer several
    /// requests at once. Until then it may be in an earlier mode. No event tells of the second case.
    static bool ModeSettled();
    /// A number for the present connection, 0 when there is none.
    static unsigned Connection();

    // More items than a frame takes throw std::invalid_argument, and nothing is sent.
    static void SendOK(Models::ConInstructEnum type);
    static void SendBytes(Models::ConInstructEnum type, Models::ByteView bytes);
    static void SendIds(Models::ConInstructEnum type, std::span<const uint16_t> ids);
    static void SendTimes(Models::ConInstructEnum type, std::span<const uint32_t> times);
    static void SendPlayKey(std::span<const Models::PlayKey> keys);
    static void SendLiveKey(Models::ConInstructEnum type, std::span<const Models::LiveKey> keys);
    static void SendKey(Models::ConInstructEnum type, std::span<const Models::Key> keys);

    /// One check a second. While on, a link that has been silent for 5 s is dropped.
    static void DelayCheck(bool check);
    static void DelayCheckReturn(uint16_t id);

    /// Ends the links to piano and relay, the search for pianos and all their threads; no event comes after it. Call
    /// it before the program ends, from none of the link's own events.
    static void Shutdown();

private:
    static bool request(Models::WorkModeEnum mode);
    static void send(const Models::Instruct &frame);
};

}
