#include "piano/SocketServer.h"

#include <algorithm>
#include <arpa/inet.h>
#include <cerrno>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

namespace QK::Piano::Communication::Connect {

using Models::ByteView;

namespace {
constexpr int PatienceMs = 5000;

void check(bool well, const char *what, int error = errno)
{
    if (!well)
        throw std::system_error(error, std::generic_category(), what);
}
}

SocketConnection::SocketConnection(int socket, std::string host, std::weak_ptr<SocketServer> server)
    : SocketClient(socket, PatienceMs), host(std::move(host))
{
    SocketClient::HandleRecMsg = [this, server](ByteView bytes, SocketClient &) {
        if (auto s = server.lock(); s && HandleRecMsg)
            HandleRecMsg(bytes, *this, *s);
    };
    SocketClient::HandleClientClose = [this, server](SocketClient &) {
        const auto s = server.lock();
        if (!s)
            return;
        s->RemoveConnection(*this);
        if (HandleClientClose)
            HandleClientClose(*this, *s);
    };
}

SocketServer::SocketServer(int port, std::string ip) : port(port), ip(std::move(ip)) {}

SocketServer::~SocketServer()
{
    if (listener >= 0)
        ::close(listener);
}

void SocketServer::StartServer()
{
    try {
        listen();
    } catch (const std::system_error &error) {
        return fail(error);
    }
    startThread([self = shared_from_this()] {
        if (self->HandleServerStarted)
            guarded("server start", [&] { self->HandleServerStarted(*self); });
    });
    StartListen();
}

void SocketServer::listen()
{
    check(listener < 0, "listen", EALREADY);
    sockaddr_in here{};
    here.sin_family = AF_INET;
    here.sin_port = htons(uint16_t(port));
    check(port >= 0 && port <= 65535 && ::inet_pton(AF_INET, ip.c_str(), &here.sin_addr) == 1, "server address", EINVAL);
    listener = ::socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    check(listener >= 0, "socket");
    const int on = 1;
    ::setsockopt(listener, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    socklen_t size = sizeof here;
    auto *address = reinterpret_cast<sockaddr *>(&here);
    check(::bind(listener, address, size) == 0, "bind");
    check(::listen(listener, SOMAXCONN) == 0, "listen");
    check(::getsockname(listener, address, &size) == 0, "listen");
    port = ntohs(here.sin_port);
}

void SocketServer::StartListen()
{
    startThread([self = shared_from_this()] {
        try {
            self->accept();
        } catch (const std::system_error &error) {
            self->fail(error);
        }
    });
}

void SocketServer::accept()
{
    check(listener >= 0, "accept", EINVAL); // poll would wait for ever
    sockaddr_in peer{};
    int socket = -1;
    while (socket < 0) {
        pollfd wait[] = {{listener, POLLIN, 0}, {stopped.fd(), POLLIN, 0}};
        check(::poll(wait, 2, -1) >= 0 || errno == EINTR, "poll");
        if (wait[1].revents)
            return;
        socklen_t size = sizeof peer;
        socket = ::accept4(listener, reinterpret_cast<sockaddr *>(&peer), &size, SOCK_NONBLOCK | SOCK_CLOEXEC);
        check(socket >= 0 || errno == EAGAIN || errno == EINTR || errno == ECONNABORTED, "accept");
    }
    char host[INET_ADDRSTRLEN] = "";
    ::inet_ntop(AF_INET, &peer.sin_addr, host, sizeof host);
    auto connection = std::make_shared<SocketConnection>(socket, host, weak_from_this());
    connection->HandleRecMsg = HandleRecMsg;
    connection->HandleClientClose = HandleClientClose;
    connection->HandleException = HandleException;
    {
        std::lock_guard guard(lock);
        socketConnection = connection;
    }
    connection->StartRecMsg();
    if (HandleNewClientConnected)
        guarded("new connection", [&] { HandleNewClientConnected(*this, connection); });
}

void SocketServer::StopServer() { stopped.wake(); }

void SocketServer::fail(const std::system_error &error)
{
    startThread([self = shared_from_this(), error] {
        if (self->HandleException)
            guarded("server failure", [&] { self->HandleException(error); });
    });
}

SocketServer::Connection SocketServer::last()
{
    std::lock_guard guard(lock);
    if (socketConnection && socketConnection->IsSocketConnected())
        return socketConnection;
    fail(std::system_error(ENOTCONN, std::generic_category(), "send"));
    return nullptr;
}

void SocketServer::Send(ByteView bytes)
{
    if (auto connection = last())
        connection->Send(bytes);
}

void SocketServer::Send(std::string_view utf8) { Send(utf8, "UTF-8"); }

void SocketServer::Send(std::string_view utf8, const std::string &encoding)
{
    const auto connection = last();
    if (!connection)
        return;
    connection->Send(utf8, encoding);
    Debugger::Log("TCP发送：" + std::string(utf8));
    textTime = std::chrono::system_clock::now();
}

void SocketServer::AddConnection(const Connection &connection)
{
    std::unique_lock guard(lock);
    const bool isFirst = clientList.empty();
    if (isFirst)
        clientList.push_back(connection);
    guard.unlock();
    if (!isFirst)
        connection->Close();
    else if (!connection->IsSocketConnected()) // it ended before it was listed
        RemoveConnection(*connection);
}

void SocketServer::RemoveConnection(const SocketConnection &connection)
{
    std::lock_guard guard(lock);
    std::erase_if(clientList, [&](const Connection &listed) { return listed.get() == &connection; });
}

std::vector<SocketServer::Connection> SocketServer::GetConnectionList(const Predicate &predicate) const
{
    std::lock_guard guard(lock);
    std::vector<Connection> some;
    std::ranges::copy_if(clientList, std::back_inserter(some), [&](auto &c) { return !predicate || predicate(*c); });
    return some;
}

SocketServer::Connection SocketServer::GetTheConnection(const Predicate &predicate) const
{
    const auto some = GetConnectionList(predicate);
    return some.empty() ? nullptr : some.front();
}

}
