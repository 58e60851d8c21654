/*
 * Holds a TCP connection to the live server for as long as an address is set. ConnectSeverRoom
 * only notes the address and drops the old connection; the attempts are made by step, which must
 * therefore run every frame. While connected, step sends a sign of life after five seconds in
 * which nothing came in.
 */
#include "older/liveroom/LiveTextLink.h"

#include "older/link/LineFields.h"

#include <QHostAddress>

static constexpr double AttemptSeconds = 1.1, HeartbeatSeconds = 5;

LiveTextLink::LiveTextLink()
{
    connect(&pianoSocket, &QTcpSocket::readyRead, this, &LiveTextLink::receive);
    connect(&pianoSocket, &QTcpSocket::connected, this, [this] {
        logLine("添加提示框：已和直播服务器连接");
        logLine("连接服务器成功");
        // Starts at the full interval, so the next step sends a sign of life at once.
        pianoSocketHerat = HeartbeatSeconds;
        m_tried = false;
    });
    connect(&pianoSocket, &QTcpSocket::disconnected, this, [this] {
        zhiBoServiceState = false;
        if (!serverIp.isEmpty())
            logLine("添加提示框：已和直播服务器断开");
    });
}

bool LiveTextLink::ConnectSeverRoom(const QString &Ip, int port)
{
    const bool isAddress = !QHostAddress(Ip).isNull() && port > 0 && port <= 0xffff;
    // Set before abort, whose disconnected signal finds the address empty when the link was closed
    // on purpose and then logs nothing.
    serverIp = isAddress ? Ip : QString();
    serverPort = quint16(port);
    zhiBoServiceState = false;
    m_untilAttempt = 0;
    m_tried = false;
    pianoSocket.abort();
    if (isAddress)
        logLine("首次连接服务器", Ip, ":", port);
    return isAddress || Ip.isEmpty();
}

void LiveTextLink::step(double dt)
{
    if (serverIp.isEmpty())
        return;
    if (pianoSocket.state() == QAbstractSocket::ConnectedState) {
        // Kept full while connected, so the first attempt after a loss comes 1.1 s later.
        m_untilAttempt = AttemptSeconds;
        pianoSocketHerat += dt;
        if (pianoSocketHerat >= HeartbeatSeconds) {
            pianoSocketHerat = 0;
            send("Hreat");
        }
        return;
    }
    m_untilAttempt -= dt;
    if (m_untilAttempt > 0)
        return;
    // Reaching this a second time without a connection means that the attempt before has failed.
    if (std::exchange(m_tried, true))
        logLine("连接服务器失败");
    m_untilAttempt = AttemptSeconds;
    pianoSocket.abort();
    pianoSocket.connectToHost(serverIp, serverPort);
}

void LiveTextLink::sendPianoMessge(const QByteArray &messge)
{
    logLine("直播数据发送：", messge);
    if (send(messge))
        logLine("钢琴数据发送成功");
}

bool LiveTextLink::send(const QByteArray &text)
{
    constexpr qint64 MostUnsent = 1 << 16;
    // With more than 65,536 bytes waiting the connection is dropped. The send then fails, and step
    // connects anew.
    if (pianoSocket.bytesToWrite() > MostUnsent) // the server takes nothing any more
        pianoSocket.abort();
    zhiBoServiceState = pianoSocket.state() == QAbstractSocket::ConnectedState && pianoSocket.write(text) == text.size();
    return zhiBoServiceState;
}

void LiveTextLink::receive()
{
    pianoSocketHerat = 0;
    // TCP keeps no message borders, so this may be part of a message or several.
    const QByteArray text = pianoSocket.readAll().replace('\0', "");
    logLine("直播数据接受", text);
    emit received(text);
}
