#include "device/bluetooth/StandInCentral.h"

#include <QNetworkProxy>
#include <QTcpSocket>

static constexpr int ScannedHosts = 32, LongestBoardLine = 2048;

StandInCentral::~StandInCentral()
{
    StandInCentral::stopScan();
    StandInCentral::drop();
}

QTcpSocket *StandInCentral::call(int host, std::function<void(QTcpSocket *, const QStringList &)> heard)
{
    auto *socket = new QTcpSocket(this);
    socket->setProxy(QNetworkProxy::NoProxy);
    socket->setReadBufferSize(8 * LongestBoardLine);
    connect(socket, &QTcpSocket::connected, this, [socket] { socket->setSocketOption(QAbstractSocket::LowDelayOption, 1); });
    connect(socket, &QTcpSocket::readyRead, this, [socket, heard] {
        while (socket->isOpen() && (socket->canReadLine() || socket->bytesAvailable() > LongestBoardLine))
            heard(socket, QString::fromUtf8(socket->readLine(LongestBoardLine)).trimmed().split(u' '));
    });
    // From the event loop, since a refusal on loopback can come at once.
    QTimer::singleShot(0, socket, [this, socket, host] {
        if (socket == m_socket || m_probes.contains(socket))
            socket->connectToHost(QHostAddress(0x7f000000u | quint8(host)), m_port);
    });
    return socket;
}

void StandInCentral::hangUp(QTcpSocket *socket)
{
    socket->disconnect(this);
    socket->abort();
    socket->deleteLater();
}

void StandInCentral::scan()
{
    stopScan();
    for (int host = 1; host <= ScannedHosts; ++host)
        m_probes += call(host, [this](QTcpSocket *socket, const QStringList &words) {
            socket->abort();
            if (words.size() >= 2 && words[0] == "board")
                emit found(words.mid(2).join(u' '), words[1]);
        });
}

void StandInCentral::stopScan()
{
    for (QTcpSocket *probe : std::exchange(m_probes, {}))
        hangUp(probe);
}

void StandInCentral::open(const QString &address)
{
    m_socket = call(address.right(2).toInt(nullptr, 16), [this, address](QTcpSocket *, const QStringList &words) {
        if (words[0] == "board") {
            words.value(1) == address ? say({"connect"}) : ended();
        } else if (words[0] == "connected") {
            QList<BleCharacteristic> characteristics;
            for (const QString &word : words.mid(1))
                characteristics.append({word.section(u'/', 0, 0), word.section(u'/', 1)});
            opened(characteristics);
        } else if (words[0] == "notify") {
            received(QByteArray::fromHex(words.value(1).toLatin1()));
        }
    });
    connect(m_socket, &QTcpSocket::errorOccurred, this, &StandInCentral::ended); // also when the board hangs up
}

void StandInCentral::listen(const BleCharacteristic &characteristic)
{
    say({"subscribe", characteristic.service, characteristic.uuid});
}

void StandInCentral::send(const BleCharacteristic &characteristic, const QByteArray &bytes)
{
    say({"write", characteristic.service, characteristic.uuid, QString::fromLatin1(bytes.toHex())});
}

void StandInCentral::close() { say({"disconnect"}); }

void StandInCentral::drop()
{
    if (m_socket)
        hangUp(std::exchange(m_socket, nullptr));
}

void StandInCentral::say(const QStringList &words) { m_socket->write(words.join(u' ').toUtf8() + '\n'); }
