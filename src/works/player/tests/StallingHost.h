#pragma once
#include "peers/relay/Sockets.h"

#include <QFile>
#include <QRegularExpression>

#include <atomic>
#include <poll.h>
#include <thread>

/// Serves one file over HTTP on this machine, but only up to a limit, where its readers wait: a network that stalls.
class StallingHost {
public:
    /// `share` of the file, from 0 to 1, can be had at first.
    StallingHost(const QString &path, double share)
    {
        QFile file(path);
        if (file.open(QIODevice::ReadOnly))
            m_bytes = file.readAll();
        m_limit = qsizetype(share * m_bytes.size());
        m_thread = std::jthread([this](std::stop_token stop) { accept(stop); });
    }
    QString address() const { return QString("http://127.0.0.1:%1/video.mp4").arg(peers::portOf(m_listener)); }
    void releaseAll() { m_limit = m_bytes.size(); }

private:
    static bool isReady(int socket, short event)
    {
        pollfd one{socket, event, 0};
        return ::poll(&one, 1, 10) > 0;
    }
    void accept(std::stop_token stop)
    {
        std::vector<std::jthread> readers;
        while (!stop.stop_requested())
            if (isReady(m_listener, POLLIN))
                readers.emplace_back(
                    [this, stop, socket = peers::Fd(::accept(m_listener, nullptr, nullptr))] { serve(socket, stop); });
    }
    void serve(int socket, std::stop_token stop)
    {
        QByteArray request(4096, 0);
        while (!isReady(socket, POLLIN))
            if (stop.stop_requested())
                return;
        request.resize(std::max<ssize_t>(0, ::recv(socket, request.data(), request.size(), 0)));
        qsizetype at = QRegularExpression("bytes=(\\d+)").match(request).captured(1).toLongLong();
        const QByteArray head =
            QString("HTTP/1.1 %1\r\nContent-Range: bytes %2-%3/%4\r\nContent-Length: %5\r\nConnection: close\r\n\r\n")
                .arg(request.contains("bytes=") ? "206 Partial Content" : "200 OK")
                .arg(at)
                .arg(m_bytes.size() - 1)
                .arg(m_bytes.size())
                .arg(m_bytes.size() - at)
                .toLatin1();
        ::send(socket, head.data(), head.size(), MSG_NOSIGNAL);
        while (at < m_bytes.size() && !stop.stop_requested()) {
            if (at >= m_limit || !isReady(socket, POLLOUT)) {
                std::this_thread::sleep_for(std::chrono::milliseconds(10));
                continue;
            }
            const ssize_t sent = ::send(socket, m_bytes.constData() + at, m_limit - at, MSG_NOSIGNAL | MSG_DONTWAIT);
            if (sent < 0)
                return;
            at += sent;
        }
    }

    QByteArray m_bytes;
    std::atomic<qsizetype> m_limit;
    peers::Fd m_listener = peers::listenOn("127.0.0.1", 0);
    std::jthread m_thread;
};
