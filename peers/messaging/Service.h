#pragma once
#include "Office.h"

#include "messaging/Link.h"

#include <QHash>

#include <deque>

namespace messaging {

/// The messaging service at its broker: takes requests, turns a flood away, and lets the Office serve the rest. It
/// works from its construction to its end, on threads of its own, and finds a broker that comes back.
class Service {
public:
    struct Options {
        std::filesystem::path data; ///< the broker's folder
        int requestsPerSecond = 50; ///< of one user, who may save up five seconds' worth; 0: any number
    };
    /// Returns when it is connected. Thrown: std::runtime_error.
    explicit Service(Options options);
    ~Service();

private:
    using Clock = std::chrono::steady_clock;
    struct Allowance {
        double requests = 0;
        Clock::time_point counted, refused;
        int waiting = 0;
    };
    enum class Admission { Served, Refused, Ignored };
    void receive(const im::Link::Packet &packet);
    Admission admit(const QString &user);
    void charge(const std::vector<Outgoing> &outgoing);
    void work();

    const Options m_options;
    Office m_office;

    std::mutex m_lock;
    QHash<QString, Allowance> m_allowances;
    std::condition_variable m_changed;
    std::deque<Office::Incoming> m_waiting;
    bool m_connected = false, m_mustWake = false, m_ending = false;

    std::unique_ptr<im::Link> m_link;
    std::thread m_worker;
};

}
