#pragma once
// The one TCP client of the piano link. Knows nothing of frames.
#include "base/Waker.h"
#include "piano/Models.h"
#include "piano/Threads.h"

#include <any>
#include <atomic>
#include <chrono>
#include <functional>
#include <memory>
#include <mutex>
#include <system_error>

namespace QK::Piano::Communication::Connect {

/// Lives in a shared_ptr and serves one connection. Once started, it must be closed to end.
class SocketClient : public std::enable_shared_from_this<SocketClient> {
public:
    /// timeout (ms): how long the peer may take nothing of what is sent and, with DelayCheck on, send nothing
    /// itself. An address that is none throws std::invalid_argument.
    SocketClient(const std::string &ipstr, int port, int timeout = 5000);
    SocketClient(std::array<uint8_t, 4> ip, int port, int timeout = 5000);
    ~SocketClient();

    // The handlers are set before StartClient(). They run on the client's own thread, which receives nothing
    // meanwhile: hand long work on. Only HandleClientClose also runs on whichever thread calls Close().
    std::function<void(SocketClient &)> HandleClientStarted;
    std::function<void(Models::ByteView, SocketClient &)> HandleRecMsg; ///< at most 2048 bytes
    /// The peer has hung up, or the link has failed: no more will come. The link counts as connected until this returns.
    std::function<void(SocketClient &)> HandleRecEnd;
    std::function<void(SocketClient &)> HandleClientClose; ///< once for a connection that was established
    std::function<void(const std::system_error &)> HandleException;

    /// Connects; returns at once.
    void StartClient();
    /// Never blocks: what the system doesn't take at once follows by itself. Each array leaves whole. Does
    /// nothing while unconnected, and closes a link that has been silent for too long while DelayCheck is on.
    void Send(Models::ByteView bytes);
    void Send(std::string_view utf8);
    /// The text in another encoding, by its name ("GBK"); what that one doesn't have becomes "?". An encoding that is
    /// none throws std::invalid_argument.
    void Send(std::string_view utf8, const std::string &encoding);
    /// What was sent before it still arrives, unless the peer takes nothing more.
    void Close();

    bool IsSocketConnected() const { return connected; }
    bool DelayCheck() const { return delayCheck; }
    void DelayCheck(bool on);

    std::any Property; ///< free for the owner

protected:
    /// The listening side of a connection that stands already: StartClient() only begins to receive.
    SocketClient(int accepted, int timeout);

private:
    using Clock = std::chrono::steady_clock;
    void run();
    bool connect();
    void receive();
    void flush();
    void partFromPeer();
    bool isWaiting();
    bool closed();

    const std::array<uint8_t, 4> address;
    const uint16_t port;
    const std::chrono::milliseconds timeout;
    std::atomic<bool> connected{false}, delayCheck{false};
    std::atomic<Clock::time_point> lastRecTime{};

    base::Waker waker;
    std::mutex lock;
    int fd = -1; // opened and closed by the client's thread alone
    bool closing = false;
    Models::Bytes outbox; // what the system has not taken yet
    Clock::time_point outboxMoved;
};

}
