#pragma once
#include "peers/relay/Sockets.h"

/// A TCP port of this machine that a test's own servers can take, give back and take again: no other program is given it
/// meanwhile. While none of them listens, it refuses connections.
class ReservedPort {
public:
    ReservedPort()
    {
        const int on = 1; // whoever sets one of these too may listen here
        ::setsockopt(m_socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
        ::setsockopt(m_socket, SOL_SOCKET, SO_REUSEPORT, &on, sizeof on);
        const auto anywhere = peers::addressOf("0.0.0.0", 0);
        if (::bind(m_socket, reinterpret_cast<const sockaddr *>(&anywhere), sizeof anywhere) < 0)
            throw std::system_error(errno, std::generic_category(), "no free port");
    }
    operator uint16_t() const { return peers::portOf(m_socket); }

private:
    const peers::Fd m_socket = peers::opened(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0), "no socket");
};
