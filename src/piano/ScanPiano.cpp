#include "piano/ScanPiano.h"

#include "base/Waker.h"
#include "piano/Threads.h"

#include <algorithm>
#include <cerrno>
#include <memory>
#include <mutex>
#include <netinet/in.h>
#include <optional>
#include <poll.h>
#include <stdexcept>
#include <sys/socket.h>
#include <unistd.h>

namespace QK::Piano::Communication::Manager {

using namespace Models;

namespace {
class Listener {
public:
    explicit Listener(uint16_t wanted) : fd(::socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0))
    {
        // Several apps on one machine all hear a broadcast.
        int on = 1;
        ::setsockopt(fd, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
        sockaddr_in here{};
        here.sin_family = AF_INET;
        here.sin_port = htons(wanted);
        socklen_t size = sizeof here;
        if (::bind(fd, reinterpret_cast<sockaddr *>(&here), size) != 0
            || ::getsockname(fd, reinterpret_cast<sockaddr *>(&here), &size) != 0) {
            int error = errno;
            ::close(fd);
            throw std::system_error(error, std::generic_category(), "piano discovery port " + std::to_string(wanted));
        }
        port = ntohs(here.sin_port);
    }
    ~Listener() { ::close(fd); }

    void run();
    void stop()
    {
        stopped = true;
        waker.wake();
    }
    uint16_t port;

private:
    base::Waker waker;
    const int fd;
    std::atomic<bool> stopped{false};
};

/// The record that an announcement says, in either form.
std::optional<DiscoveryRecord> parse(ByteView datagram)
{
    DiscoveryRecord record{};
    if (datagram.size() == record.size()) {
        if (datagram[0] != 'Q' || datagram[1] != 'K')
            return {};
        std::ranges::copy(datagram, record.begin());
        return record;
    }
    // The older text: "servmac...,MAC,-,IP,-,-,state"
    std::string_view text(reinterpret_cast<const char *>(datagram.data()), datagram.size());
    if (!text.starts_with("servmac") || std::ranges::count(text, ',') != 6)
        return {};
    std::array<std::string_view, 7> fields;
    for (auto &field : fields) {
        field = text.substr(0, text.find(','));
        text.remove_prefix(std::min(field.size() + 1, text.size()));
    }
    try {
        QKPiano piano({0, 0}, PianoTypeEnum::ElectronicalPiano, ByteTools::GetMacBytes(fields[1]),
                      ByteTools::GetIPBytes(fields[3]), QKPiano::DefaultPort);
        piano.WorkMode = fields[6] == ":0\r\n" ? WorkModeEnum::WaitConnect : WorkModeEnum::Connected;
        return piano.Record();
    } catch (const std::invalid_argument &) {
        return {};
    }
}

void Listener::run()
{
    uint8_t buffer[512];
    while (!stopped) {
        pollfd wait[] = {{fd, POLLIN, 0}, {waker.fd(), POLLIN, 0}};
        ::poll(wait, 2, -1);
        ssize_t size = ::recv(fd, buffer, sizeof buffer, 0);
        if (size <= 0 || stopped)
            continue;
        if (auto record = parse({buffer, size_t(size)}))
            guarded("piano discovery", [&] { ScanPiano::AddScanPiano(*record); });
    }
}

std::mutex lock;
std::shared_ptr<Listener> listener;
}

void ScanPiano::StartScanPianos(bool scaning)
{
    std::lock_guard guard(lock);
    if (scaning == bool(listener))
        return;
    if (!scaning) {
        listener->stop();
        listener = nullptr;
        return;
    }
    guarded("scan", [] {
        listener = std::make_shared<Listener>(Port);
        Port = listener->port;
        Connect::startThread([running = listener] { running->run(); });
    });
}

bool ScanPiano::Scaning()
{
    std::lock_guard guard(lock);
    return listener != nullptr;
}

void ScanPiano::AddScanPiano(const DiscoveryRecord &data)
{
    QKPiano said(data);
    QKPiano piano(said.FirmwareVersion(), said.PianoType(), said.Mac(), said.IP(), PianoPort);
    piano.WorkMode = said.WorkMode;
    piano.LastActionTime = std::chrono::steady_clock::now();
    Show_ScanPiano.raise(piano);
}

}
