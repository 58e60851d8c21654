#include "Console.h"

#include <fcntl.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <array>
#include <system_error>

namespace server {

namespace fs = std::filesystem;

namespace {

constexpr const char *Name = "console";
constexpr size_t LongestLine = 4096;

int check(int result, const fs::path &path)
{
    if (result < 0)
        throw std::system_error(errno, std::generic_category(), path.string());
    return result;
}

int newSocket(const fs::path &path) { return check(::socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0), path); }

/// An address has room for 107 bytes, and a path may be longer: so it goes by way of the open folder.
template <class Use> int withAddress(const fs::path &path, Use use)
{
    const int folder = ::open(path.parent_path().c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC);
    if (folder < 0)
        return folder;
    sockaddr_un address{.sun_family = AF_UNIX};
    std::snprintf(address.sun_path, sizeof address.sun_path, "/proc/self/fd/%d/%s", folder, Name);
    const int result = use(reinterpret_cast<const sockaddr *>(&address), socklen_t(sizeof address));
    const int error = errno;
    ::close(folder);
    errno = error;
    return result;
}

/// Until the other side has nothing more to say.
QString readAll(int socket)
{
    std::string text;
    std::array<char, 512> block;
    for (ssize_t got; text.size() < LongestLine && (got = ::read(socket, block.data(), block.size())) > 0;)
        text.append(block.data(), size_t(got));
    return QString::fromStdString(text).trimmed();
}

void write(int socket, const QString &text)
{
    const QByteArray bytes = text.toUtf8();
    ::send(socket, bytes.constData(), size_t(bytes.size()), MSG_NOSIGNAL);
    ::shutdown(socket, SHUT_WR);
}

}

Console::Console(const fs::path &data) : m_path(fs::absolute(data) / Name), m_socket(newSocket(m_path))
{
    fs::remove(m_path); // of a server that was killed
    check(withAddress(m_path, [&](auto... address) { return ::bind(m_socket, address...); }), m_path);
    fs::permissions(m_path, fs::perms::owner_read | fs::perms::owner_write); // nobody can connect before it listens
    check(::listen(m_socket, 8), m_path);
}

Console::~Console()
{
    std::error_code gone;
    fs::remove(m_path, gone);
    ::close(m_socket);
}

void Console::answer(const std::function<QString(const QString &)> &obey)
{
    const int caller = ::accept4(m_socket, nullptr, nullptr, SOCK_CLOEXEC);
    if (caller < 0)
        return;
    const timeval patience{5, 0};
    ::setsockopt(caller, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
    if (const QString line = readAll(caller); !line.isEmpty())
        write(caller, obey(line));
    ::close(caller);
}

QString Console::tell(const fs::path &data, const QString &line)
{
    const fs::path path = fs::absolute(data) / Name;
    const int socket = newSocket(path);
    const bool isConnected = withAddress(path, [&](auto... address) { return ::connect(socket, address...); }) == 0;
    const int error = errno;
    if (isConnected)
        write(socket, line);
    const QString answer = isConnected ? readAll(socket) : QString();
    ::close(socket);
    if (!isConnected)
        throw std::system_error(error, std::generic_category(), "no server reached at " + path.string());
    return answer;
}

}
