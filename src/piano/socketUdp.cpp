#include "piano/socketUdp.h"

#include "base/Guarded.h"

#include <arpa/inet.h>
#include <netdb.h>
#include <poll.h>
#include <stdexcept>
#include <sys/socket.h>
#include <unistd.h>

namespace QK::Piano::Communication::Connect {

using namespace Models;

namespace {
sockaddr_in addressOf(const std::string &ip, int port)
{
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(uint16_t(port));
    if (port < 0 || port > 65535 || ::inet_pton(AF_INET, ip.c_str(), &address.sin_addr) != 1)
        throw std::invalid_argument("no address: " + ip + " " + std::to_string(port));
    return address;
}

/// -1 when the port is taken.
int bound(int type, const sockaddr_in &here)
{
    const int fd = ::socket(AF_INET, type | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    const int on = 1;
    if (type == SOCK_STREAM) // an ended connection still holds its port, but doesn't listen
        ::setsockopt(fd, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    if (fd >= 0 && ::bind(fd, reinterpret_cast<const sockaddr *>(&here), sizeof here) == 0)
        return fd;
    ::close(fd);
    return -1;
}
}

std::string socketUdp::GetLocalIP()
{
    char name[256] = "", ip[INET_ADDRSTRLEN] = "";
    ::gethostname(name, sizeof name - 1);
    addrinfo wanted{}, *found = nullptr;
    wanted.ai_family = AF_INET;
    if (::getaddrinfo(name, nullptr, &wanted, &found) != 0)
        return {};
    ::inet_ntop(AF_INET, &reinterpret_cast<sockaddr_in *>(found->ai_addr)->sin_addr, ip, sizeof ip);
    ::freeaddrinfo(found);
    return ip;
}

std::string socketUdp::GetLocalValidPort()
{
    for (int port = 1024; port < 5000; ++port) {
        bool isFree = true;
        for (int type : {SOCK_STREAM, SOCK_DGRAM}) {
            const int fd = bound(type, addressOf("0.0.0.0", port));
            isFree &= fd >= 0;
            ::close(fd);
        }
        if (isFree)
            return std::to_string(port);
    }
    return {};
}

socketUdp::socketUdp(const std::string &clientIpString, int clientPort, int size) : remote(addressOf(clientIpString, clientPort))
{
    SetBufferSize(size);
    if (Ip.empty() || Port.empty())
        return;
    fd = bound(SOCK_DGRAM, addressOf(Ip, std::stoi(Port)));
    if (fd >= 0)
        thread = std::thread([this] { receive(); });
}

socketUdp::~socketUdp()
{
    stopped.wake();
    if (thread.joinable())
        thread.join();
    if (fd >= 0)
        ::close(fd);
}

void socketUdp::SetBufferSize(int size)
{
    if (size < 1 || size > MostPagLength)
        throw std::invalid_argument("no packet size: " + std::to_string(size));
    PagLength = size;
}

bool socketUdp::SendMsg(ByteView value)
{
    return ::sendto(fd, value.data(), value.size(), 0, reinterpret_cast<sockaddr *>(&remote), sizeof remote) >= 0;
}

void socketUdp::receive()
{
    Bytes packet, datagram(1 << 16);
    for (;;) {
        pollfd wait[] = {{fd, POLLIN, 0}, {stopped.fd(), POLLIN, 0}};
        ::poll(wait, 2, -1);
        if (wait[1].revents)
            return;
        sockaddr_in from{};
        socklen_t length = sizeof from;
        const ssize_t size = ::recvfrom(fd, datagram.data(), datagram.size(), 0, reinterpret_cast<sockaddr *>(&from), &length);
        if (size <= 0 || from.sin_addr.s_addr != remote.sin_addr.s_addr)
            continue;
        packet.insert(packet.end(), datagram.begin(), datagram.begin() + size);
        const size_t wanted = size_t(PagLength);
        if (packet.size() < wanted)
            continue;
        guarded("packet", [&] { ReceiveEvent.raise(ByteView(packet).first(wanted)); });
        packet.clear();
    }
}

}
