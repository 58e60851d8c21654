#pragma once
// The other end of a link, for tests: a TCP listener that does what a piano or relay does, or what it is told.
#include "piano/Models.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <functional>
#include <mutex>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

using namespace QK::Piano::Communication::Models;
using Type = ConInstructEnum;

template <class Condition> bool eventually(Condition condition, int seconds = 120)
{
    auto end = std::chrono::steady_clock::now() + std::chrono::seconds(seconds);
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end)
            return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return true;
}

inline void sleepMs(int ms) { std::this_thread::sleep_for(std::chrono::milliseconds(ms)); }

class Peer {
public:
    using Answer = std::function<void(Peer &, const Instruct &)>;

    explicit Peer(Answer answer = obey) : answer(std::move(answer)), listener(::socket(AF_INET, SOCK_STREAM, 0))
    {
        sockaddr_in here{};
        here.sin_family = AF_INET;
        here.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof here;
        ::bind(listener, reinterpret_cast<sockaddr *>(&here), size);
        ::listen(listener, 8);
        ::getsockname(listener, reinterpret_cast<sockaddr *>(&here), &size);
        port = ntohs(here.sin_port);
        thread = std::thread([this] { run(); });
    }
    ~Peer()
    {
        ended = true;
        thread.join();
        cut();
        ::close(listener);
    }

    QKPiano piano(uint8_t lastOfMac = 1) const
    {
        return {{1, 2}, PianoTypeEnum::ElectronicalPiano, {1, 2, 3, 4, lastOfMac, 6}, {127, 0, 0, 1}, port};
    }

    /// From the next connection on: the system takes less than 100 KB at first, however large its buffers may grow.
    void useSmallPackets()
    {
        const int bytes = 536;
        ::setsockopt(listener, IPPROTO_TCP, TCP_MAXSEG, &bytes, sizeof bytes);
    }
    /// When that fails it gives up the link, with all that it has yet to read.
    void send(ByteView bytes)
    {
        std::lock_guard guard(lock);
        if (connection < 0 || ::send(connection, bytes.data(), bytes.size(), MSG_NOSIGNAL) >= 0)
            return;
        ::close(connection);
        connection = -1;
    }
    void send(const Instruct &frame) { send(ByteView(frame.InstructData())); }
    void cut()
    {
        std::lock_guard guard(lock);
        if (connection >= 0)
            ::close(connection);
        connection = -1;
    }
    bool connected()
    {
        std::lock_guard guard(lock);
        return connection >= 0;
    }
    std::vector<Instruct> got(Type type)
    {
        std::lock_guard guard(lock);
        std::vector<Instruct> some;
        std::ranges::copy_if(frames, std::back_inserter(some), [&](auto &f) { return f.InstructType() == type; });
        return some;
    }

    /// What a piano answers at once.
    static void obey(Peer &peer, const Instruct &frame)
    {
        std::vector<uint16_t> ids;
        auto reply = Type(int(frame.InstructType()) + 1);
        switch (frame.InstructType()) {
        case Type::PlayKey: {
            std::vector<PlayKey> keys;
            Instruct_PlayKeys::read(frame, keys);
            for (auto &key : keys)
                ids.push_back(key.Id);
            return peer.send(Instruct_Ids(reply, ids));
        }
        case Type::DelayCheck: Instruct_Ids::read(frame, ids); return peer.send(Instruct_Ids(reply, ids));
        case Type::AcquisitionAlignTime: return peer.send(Instruct_Times(reply, std::array{5000u}));
        case Type::DirectPlayKey: return peer.send(Instruct_Bytes(reply, frame.ParaData()));
        default: return peer.send(Instruct(reply));
        }
    }

    uint16_t port = 0;
    std::atomic<bool> frozen{false}; // reads and answers nothing

private:
    void run()
    {
        FrameCutter cutter;
        uint8_t buffer[4096];
        while (!ended) {
            int now;
            {
                std::lock_guard guard(lock);
                now = connection;
            }
            pollfd wait[] = {{listener, POLLIN, 0}, {frozen ? -1 : now, POLLIN, 0}};
            ::poll(wait, 2, 5);
            if (wait[0].revents) {
                cut();
                int next = ::accept(listener, nullptr, nullptr), on = 1;
                ::setsockopt(next, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
                cutter.clear();
                std::lock_guard guard(lock);
                connection = next;
            } else if (wait[1].revents) {
                ssize_t size = ::recv(now, buffer, sizeof buffer, MSG_DONTWAIT);
                if (size <= 0) {
                    cut();
                    continue;
                }
                cutter.feed({buffer, size_t(size)}, [&](const Instruct &frame) {
                    {
                        std::lock_guard guard(lock);
                        frames.push_back(frame);
                    }
                    answer(*this, frame);
                });
            }
        }
    }

    Answer answer;
    int listener, connection = -1;
    std::mutex lock;
    std::vector<Instruct> frames;
    std::atomic<bool> ended{false};
    std::thread thread;
};
