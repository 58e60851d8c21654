/*
 * Passes the key frames of each client on to all the others and answers delay checks to their
 * sender. One thread does it all: run() polls the waker, the listener and the clients, receive()
 * cuts bytes into frames, and handle() sends them on. A client that fails is first marked gone and
 * removed after the round.
 */
#include "peers/relay/Relay.h"

#include "base/Debugger.h"

#include <algorithm>
#include <array>
#include <poll.h>

namespace peers {

using namespace QK::Piano::Communication::Models;

namespace {
// One bad record rejects the whole frame. The key is byte 5 of a record and must be 1 to 89; an
// empty frame would pass the length check, so it is refused separately.
bool isKeyFrame(const Instruct &frame)
{
    auto &records = frame.ParaData();
    if (frame.InstructType() != ConInstructEnum::AcquisitionKey || records.empty() || records.size() % LiveKey::LENGHT)
        return false;
    for (size_t at = 5; at < records.size(); at += LiveKey::LENGHT)
        if (records[at] < 1 || records[at] > 89)
            return false;
    return true;
}
}

Relay::Relay(const std::string &ip, Ports ports) : listener(listenOn(ip, ports)), thread([this] { run(); }) {}

Relay::~Relay()
{
    // Set before the wake-up, or the thread could wake, see no end and sleep again.
    ending = true;
    waker.wake();
    thread.join();
}

void Relay::run()
{
    std::vector<pollfd> polled;
    auto last = Clock::now();
    while (!ending) {
        // The order is relied on below: the clients' results start at the third entry and run in
        // step with the list.
        polled = {{waker.fd(), POLLIN, 0}, {listener, POLLIN, 0}};
        bool held = false;
        for (auto &client : clients) {
            // A client without allowance is not polled for reading, which would return at once
            // over and over. The 20 ms timeout earns it about 655 bytes.
            bool readable = client.allowance >= 1;
            held |= !readable;
            polled.push_back({client.link.fd(), short((readable ? POLLIN : 0) | (client.link.waiting() ? POLLOUT : 0)), 0});
        }
        ::poll(polled.data(), polled.size(), held ? 20 : -1);

        auto now = Clock::now();
        double earned = std::chrono::duration<double>(now - last).count() * Rate;
        last = now;
        auto state = polled.begin() + 2;
        for (auto &client : clients) {
            client.allowance = std::min(Burst, client.allowance + earned);
            auto events = (state++)->revents;
            if (events & (POLLERR | POLLHUP | POLLNVAL) || (events & POLLOUT && !client.link.flush()))
                client.gone = true;
            else if (events & POLLIN)
                receive(client);
        }
        // Not earlier, because handle() walks the same list while a client is being read. New
        // clients come after this, as they have no polled entry yet.
        std::erase_if(clients, [](auto &client) { return client.gone; });
        if (polled[1].revents)
            accept();
    }
}

void Relay::accept()
{
    Fd socket(::accept4(listener, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC));
    if (socket < 0)
        return;
    // Apps ask for the delay every few seconds: who has been silent longest is the likeliest to be dead.
    if (clients.size() >= MaxClients)
        clients.erase(std::min_element(clients.begin(), clients.end(), [](auto &a, auto &b) { return a.heard < b.heard; }));
    int small = Unsent; // else the system keeps megabytes of old music for a client that stopped reading
    ::setsockopt(socket, SOL_SOCKET, SO_SNDBUF, &small, sizeof small);
    clients.push_back({Link(std::move(socket), Unsent)});
}

void Relay::receive(Client &client)
{
    std::array<uint8_t, 4096> bytes;
    // The allowance is at least 1 here, so the buffer is never empty; reading into an empty one
    // would look like the end of the connection.
    auto n = client.link.receive(std::span(bytes).first(std::min(bytes.size(), size_t(client.allowance))));
    if (n < 0) {
        client.gone = true;
        return;
    }
    client.allowance -= double(n);
    client.heard = Clock::now();
    try {
        client.cutter.feed(std::span(bytes).first(size_t(n)), [&](const Instruct &frame) { handle(client, frame); });
    } catch (const std::exception &e) {
        Debugger::LogError(std::string("relay: ") + e.what());
        client.gone = true;
    }
}

void Relay::handle(Client &from, const Instruct &frame)
{
    std::vector<uint16_t> ids;
    if (isKeyFrame(frame)) {
        auto bytes = frame.InstructData();
        for (auto &client : clients)
            if (&client != &from && !client.gone && !client.link.send(bytes))
                client.gone = true;
    } else if (frame.InstructType() == ConInstructEnum::DelayCheck && Instruct_Ids::read(frame, ids) && !ids.empty()) {
        // Just the first id is returned, however many were sent.
        if (!from.link.send(Instruct_Ids(ConInstructEnum::DelayCheckOK, std::span(ids).first(1)).InstructData()))
            from.gone = true;
    }
}

}
