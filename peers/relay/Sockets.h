#pragma once
// TCP for the stand-ins' poll loops: nothing here blocks. Failures to open throw std::system_error.
#include <arpa/inet.h>
#include <cerrno>
#include <cstdint>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <random>
#include <span>
#include <stdexcept>
#include <string>
#include <sys/socket.h>
#include <system_error>
#include <unistd.h>
#include <utility>
#include <vector>

namespace peers {

class Fd {
public:
    explicit Fd(int fd = -1) : fd(fd) {}
    Fd(Fd &&other) noexcept : fd(std::exchange(other.fd, -1)) {}
    Fd &operator=(Fd &&other) noexcept
    {
        std::swap(fd, other.fd);
        return *this;
    }
    ~Fd()
    {
        if (fd >= 0)
            ::close(fd);
    }
    operator int() const { return fd; }

private:
    int fd;
};

inline Fd opened(int fd, const std::string &what)
{
    if (fd < 0)
        throw std::system_error(errno, std::generic_category(), what);
    return Fd(fd);
}

/// For command lines: 0 to 65535, anything else throws.
inline uint16_t portIn(const std::string &text)
{
    size_t end = 0;
    int port = text.empty() || text[0] < '0' || text[0] > '9' || text.size() > 5 ? -1 : std::stoi(text, &end);
    if (port < 0 || port > 65535 || end != text.size())
        throw std::invalid_argument("not a port: " + text);
    return uint16_t(port);
}

/// Where a listener takes its port from: 0 stands for any.
struct Ports {
    Ports(uint16_t one = 0) : first(one), last(one) {}
    uint16_t first, last;
};

/// For command lines: a port, or a range like 20000-20999.
inline Ports portsIn(const std::string &text)
{
    const size_t dash = text.find('-');
    Ports ports = portIn(text.substr(0, dash));
    if (dash != std::string::npos)
        ports.last = portIn(text.substr(dash + 1));
    if (ports.last < ports.first || (!ports.first && ports.last))
        throw std::invalid_argument("not a range of ports: " + text);
    return ports;
}

inline sockaddr_in addressOf(const std::string &ip, uint16_t port)
{
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(port);
    if (::inet_pton(AF_INET, ip.c_str(), &address.sin_addr) != 1)
        throw std::invalid_argument("not an IPv4 address: " + ip);
    return address;
}

/// Takes a free port of the range, one that can't be guessed.
inline Fd listenOn(const std::string &ip, Ports ports)
{
    const unsigned count = ports.last - ports.first + 1u, start = count > 1 ? std::random_device()() % count : 0;
    for (unsigned tried = 0;; ++tried) {
        const auto port = uint16_t(ports.first + (start + tried) % count);
        auto address = addressOf(ip, port);
        Fd socket = opened(::socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0), "no socket");
        int on = 1;
        ::setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
        if (::bind(socket, reinterpret_cast<sockaddr *>(&address), sizeof address) == 0 && ::listen(socket, 64) == 0)
            return socket;
        if (errno != EADDRINUSE || tried + 1 == count) {
            const std::string range = count > 1 ? '-' + std::to_string(ports.last) : "";
            throw std::system_error(errno, std::generic_category(),
                                    "can't listen on " + ip + ':' + std::to_string(ports.first) + range);
        }
    }
}

inline uint16_t portOf(const Fd &socket)
{
    sockaddr_in address{};
    socklen_t size = sizeof address;
    ::getsockname(socket, reinterpret_cast<sockaddr *>(&address), &size);
    return ntohs(address.sin_port);
}

/// One accepted connection. What can't leave at once waits in a buffer that holds `room` bytes at most.
class Link {
public:
    Link(Fd accepted, size_t room) : socket(std::move(accepted)), room(room)
    {
        int on = 1;
        ::setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    }
    int fd() const { return socket; }
    /// Whether poll() should wait for POLLOUT, then flush().
    bool waiting() const { return !unsent.empty(); }

    /// False when the connection has ended or its buffer is full.
    bool send(std::span<const uint8_t> bytes)
    {
        if (unsent.size() + bytes.size() > room)
            return false;
        unsent.insert(unsent.end(), bytes.begin(), bytes.end());
        return flush();
    }
    bool flush()
    {
        while (!unsent.empty()) {
            ssize_t n = ::send(socket, unsent.data(), unsent.size(), MSG_NOSIGNAL);
            if (n < 0)
                return errno == EAGAIN || errno == EINTR;
            unsent.erase(unsent.begin(), unsent.begin() + n);
        }
        return true;
    }
    /// The bytes read, 0 when none are there now, -1 when the connection has ended.
    ssize_t receive(std::span<uint8_t> into)
    {
        ssize_t n = ::recv(socket, into.data(), into.size(), 0);
        if (n > 0)
            return n;
        return n < 0 && (errno == EAGAIN || errno == EINTR) ? 0 : -1;
    }

private:
    Fd socket;
    size_t room;
    std::vector<uint8_t> unsent;
};

}
