#pragma once
// An app's end of a connection, for tests. Waits give up after some seconds.
#include "peers/relay/Sockets.h"
#include "piano/Models.h"

#include <chrono>
#include <deque>
#include <optional>
#include <poll.h>

namespace peers {

class Caller {
public:
    using Frame = QK::Piano::Communication::Models::Instruct;
    using Type = QK::Piano::Communication::Models::ConInstructEnum;

    explicit Caller(uint16_t port, int receiveBuffer = 0) : socket(opened(::socket(AF_INET, SOCK_STREAM, 0), "socket"))
    {
        if (receiveBuffer)
            ::setsockopt(socket, SOL_SOCKET, SO_RCVBUF, &receiveBuffer, sizeof receiveBuffer);
        auto address = addressOf("127.0.0.1", port);
        if (::connect(socket, reinterpret_cast<sockaddr *>(&address), sizeof address) < 0)
            throw std::system_error(errno, std::generic_category(), "connect");
    }
    void send(const Frame &frame) { send(frame.InstructData()); }
    void send(std::span<const uint8_t> bytes)
    {
        while (!bytes.empty()) {
            auto n = ::send(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
            if (n <= 0)
                return;
            bytes = bytes.subspan(size_t(n));
        }
    }
    /// The next frame, or nothing when the other side closed or none came in time.
    std::optional<Frame> next(int milliseconds = 60000)
    {
        auto until = std::chrono::steady_clock::now() + std::chrono::milliseconds(milliseconds);
        while (frames.empty()) {
            auto left = std::chrono::duration_cast<std::chrono::milliseconds>(until - std::chrono::steady_clock::now());
            pollfd state{socket, POLLIN, 0};
            uint8_t bytes[4096];
            ssize_t n =
                left.count() > 0 && ::poll(&state, 1, int(left.count())) > 0 ? ::recv(socket, bytes, sizeof bytes, 0) : -1;
            if (n <= 0) {
                closed = n == 0 || errno == ECONNRESET;
                return {};
            }
            received.insert(received.end(), bytes, bytes + n);
            cutter.feed(std::span(bytes, size_t(n)), [&](const Frame &frame) { frames.push_back(frame); });
        }
        auto frame = frames.front();
        frames.pop_front();
        return frame;
    }
    /// Skips frames of other types.
    std::optional<Frame> next(Type type)
    {
        auto frame = next();
        while (frame && frame->InstructType() != type)
            frame = next();
        return frame;
    }

    bool closed = false;           // by the other side, as next() saw
    std::vector<uint8_t> received; // every byte so far

private:
    Fd socket;
    QK::Piano::Communication::Models::FrameCutter cutter;
    std::deque<Frame> frames;
};

}
