#pragma once
// The relay of one live room: docs/relay-protocol.md.
#include "base/Waker.h"
#include "peers/relay/Sockets.h"
#include "piano/Models.h"

#include <atomic>
#include <chrono>
#include <list>
#include <thread>

namespace peers {

/// Listens from construction to destruction, on a thread of its own.
class Relay {
public:
    explicit Relay(const std::string &ip = "127.0.0.1", Ports ports = {});
    ~Relay();
    uint16_t port() const { return portOf(listener); }

    static constexpr size_t MaxClients = 256;
    static constexpr size_t Unsent = 64 * 1024; // bytes kept for a slow client before it is cut off
    static constexpr double Rate = 32 * 1024;   // bytes a second read from one client: ten busy pianists
    static constexpr double Burst = 32 * 1024;

private:
    using Clock = std::chrono::steady_clock;
    struct Client {
        Link link;
        QK::Piano::Communication::Models::FrameCutter cutter{};
        double allowance = Burst; // bytes that may be read from it now
        Clock::time_point heard = Clock::now();
        bool gone = false;
    };
    void run();
    void accept();
    void receive(Client &client);
    void handle(Client &from, const QK::Piano::Communication::Models::Instruct &frame);

    Fd listener;
    base::Waker waker;
    std::atomic<bool> ending{false};
    std::list<Client> clients;
    std::thread thread;
};

}
