#pragma once
// A piano as the app meets it on the network: docs/piano-protocol.md.
#include "base/Event.h"
#include "base/Waker.h"
#include "peers/piano/KeyStore.h"
#include "peers/relay/Sockets.h"

#include <atomic>
#include <chrono>
#include <deque>
#include <filesystem>
#include <functional>
#include <mutex>
#include <optional>
#include <thread>

namespace peers {

/// Announces itself, listens and plays from construction to destruction, on a thread of its own. Its
/// operations may be called from every thread; its events are raised on its own and must not block it.
class PianoPeer {
public:
    using Bytes = QK::Piano::Communication::Models::Bytes;
    using Instruct = QK::Piano::Communication::Models::Instruct;
    using Type = QK::Piano::Communication::Models::ConInstructEnum;
    using WorkMode = QK::Piano::Communication::Models::WorkModeEnum;

    struct Options {
        std::string ip = "127.0.0.1";
        uint16_t port = 0;        // 0: a free one; apps that find the piano by its announcement expect 5078
        std::string announceTo{}; // "IP:PORT"; empty: not at all
        std::array<uint8_t, 6> mac{0x02, 0x51, 0x46, 0x00, 0x01, 0x01};
        std::filesystem::path data{}; // a folder; empty: forces, firmware and Wi-Fi last as long as the object
    };
    /// A key that the piano plays by itself.
    struct Play {
        uint32_t time; // ms: as the song or the live timeline has it; for direct play since the mode was chosen
        uint8_t key;
        uint16_t force;  // 0 releases
        uint16_t length; // ms, 0 when a release ends it
    };

    /// What an owner can have changed.
    struct Status {
        std::array<uint8_t, 2> firmware{}, nextFirmware{}; // the one that runs; the one after a restart
        std::string network;                               // the Wi-Fi that it was told to join
    };

    explicit PianoPeer(const Options &options);
    ~PianoPeer();
    uint16_t port() const { return portOf(listener); }
    WorkMode mode() const { return workMode; } // WaitConnect while no app is connected
    Status status() const;
    /// Direct play with less force than this leaves the key (1 to 88) silent.
    static uint16_t threshold(int key);
    /// Off and on again: the connection ends, the keys that apps have sent are forgotten, and an upgrade takes effect.
    void restart();

    /// Somebody strikes a key (1 to 88) or the pedal (89); force 0 lets go.
    void press(uint8_t key, uint16_t force);
    /// The same when the timeline of the acquisition reaches this time.
    void pressAt(uint32_t time, uint8_t key, uint16_t force);
    /// The same at once, but reported with this time: for tests whose clock is not the piano's.
    void pressStamped(uint32_t time, uint8_t key, uint16_t force);

    base::Event<const Play &> Plays;
    base::Event<uint8_t, uint16_t> Moves; // a key goes down with a force or up (0), by hand or by itself
    base::Event<WorkMode> ModeChanges;
    base::Event<const Status &> StatusChanges;
    base::Event<const Instruct &> Receives;

    // Misbehaviour, for tests.
    void answerLate(int milliseconds);  // everything it sends
    void silent(bool on);               // sends nothing, reads on
    void lose(Type type, int every);    // each so many-th frame of this type, sent or received; 0: none
    void hidden(bool on);               // stops its announcements
    void cutOff(size_t afterBytes = 0); // closes the connection once so many more bytes were sent
    void sendRaw(Bytes bytes);          // garbage, or frames of the test's own

private:
    using Clock = std::chrono::steady_clock;
    using LiveKey = QK::Piano::Communication::Models::LiveKey;

    /// Milliseconds that run or stand.
    struct Timeline {
        uint32_t at = 0;
        Clock::time_point since{};
        bool runs = false;
        uint32_t now(Clock::time_point time = Clock::now()) const;
        void set(uint32_t milliseconds, bool run);
        void run(bool on) { set(now(), on); }
    };
    struct Stored { // what outlives a restart
        std::array<uint8_t, 2> firmware{1, 1};
        std::array<uint8_t, 88> forces{};
        std::string network; // its name; the password is not kept
    };

    void post(std::function<void()> work);
    void run();
    int waitTime() const;
    void announce();
    void accept();
    bool receive(); // whether there was something; a part at a time, so that no app keeps the piano from its work
    void disconnect();
    void flush();

    void handle(const Instruct &frame);
    void send(const Instruct &frame);
    bool isLost(const Instruct &frame);
    void answer(Type type) { send(Instruct(type)); }
    void sendIds(Type type, const std::vector<uint16_t> &ids);
    void choose(WorkMode mode);
    void stopSong();
    void playSong();
    void playLive();
    void pressScheduled();
    void struck(uint8_t key, uint16_t force, uint32_t time);
    void play(const Play &key, uint32_t until);
    void silence();
    std::filesystem::path file() const;
    void load();
    bool store(const Stored &changed);
    void publishStatus();

    const Options options;
    Fd listener, announcer;
    sockaddr_in announceAddress{};
    base::Waker waker;
    std::atomic<WorkMode> workMode{WorkMode::WaitConnect};
    std::atomic<bool> ending{false};
    mutable std::mutex lock;
    Status published;
    std::vector<std::function<void()>> posted;

    // From here on the piano's thread only.
    std::optional<Link> app;
    QK::Piano::Communication::Models::FrameCutter cutter;
    std::deque<std::pair<Clock::time_point, Bytes>> outbox;
    std::chrono::milliseconds late{0};
    bool isSilent = false, isHidden = false;
    struct Loss {
        int every = 0, frames = 0;
    };
    std::map<Type, Loss> losses;
    std::optional<size_t> cutAfter;
    Clock::time_point nextAnnouncement{};

    KeyStore song;
    Timeline songTime;
    uint32_t songEnd = 0;
    bool songOver = true;
    std::multimap<uint32_t, LiveKey> live;
    Timeline liveTime;
    Timeline modeTime;
    static constexpr uint32_t UntilReleased = UINT32_MAX;
    std::array<std::optional<uint32_t>, 90> held; // when the piano lets go of a key that it plays

    Timeline acquisitionTime;
    bool acquiring = false;
    uint16_t acquiredId = 0;
    std::vector<LiveKey> acquired; // not yet reported
    std::multimap<uint32_t, std::pair<uint8_t, uint16_t>> scheduled;

    Stored stored;
    std::array<uint8_t, 2> firmware{}; // the one that runs; an update comes with the next start
    std::thread thread;
};

}
