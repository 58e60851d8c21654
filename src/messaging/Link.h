#pragma once
#include "base/Cancel.h"

#include <QByteArray>
#include <QString>

#include <condition_variable>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <thread>

struct __natsConnection;

namespace im {

/// A connection to the broker that comes back by itself, listening to one subject. It carries what it is given while it
/// is up and keeps nothing: repeating is the caller's job.
class Link {
public:
    struct Ticket {
        QString address; ///< "tls://HOST:PORT", or "nats://" on this machine
        QByteArray token;
        int validSeconds = 0; ///< 0: for ever
    };
    struct Packet {
        QByteArray subject, data;
    };
    /// All are called on threads of the link, one `ticket` call at a time.
    struct Handlers {
        std::function<std::optional<Ticket>()> ticket; ///< for the first dial, when one has failed, and before the ticket expires
        std::function<void(Packet)> received;
        std::function<void()> connected = {};
        std::function<void()> failed = {}; ///< a dial has failed or the line was cut
    };

    Link(QByteArray subject, Handlers handlers);
    /// Waits for a dial that is under way, at most ten seconds.
    ~Link();

    /// From any thread. False when the line is down or the data too long.
    bool publish(const QByteArray &subject, const QByteArray &data, const QByteArray &replyTo = {});
    /// Drops the line, if it is up, and dials without a pause.
    void redial();
    /// Ends the link without waiting. After this, only a `ticket` call that has begun may still run.
    void close();

private:
    using Clock = std::chrono::steady_clock;
    void run();
    enum class Ending { NeverUp, Cut, Renewed };
    Ending serve();
    std::optional<Ticket> askForTicket();
    bool take(const std::optional<Ticket> &fresh);
    template <class... Args> void call(const std::function<void(Args...)> &handler, Args... args);

    const QByteArray m_subject;
    const Handlers m_handlers;
    base::CancelToken m_closed;
    std::optional<Ticket> m_ticket; // these two on the link's thread
    Clock::time_point m_renewal;
    const std::shared_ptr<void> m_dials = std::make_shared<char>(); // shared by each dial that still runs
    std::mutex m_handlerLock;                                       // held while a handler runs
    std::mutex m_lock;                                              // for the two below
    __natsConnection *m_connection = nullptr;
    bool m_hurry = false;
    std::condition_variable m_wake;
    std::thread m_thread;
};

}
