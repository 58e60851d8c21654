#include "workshop/net/Datagrams.h"

#include "base/Debugger.h"
#include "piano/ScanPiano.h"

#include <QNetworkDatagram>
#include <QUdpSocket>

using QK::Piano::Communication::Manager::ScanPiano;

bool listenBesideTheSearch(QObject *owner, std::function<void(const QByteArray &)> hear)
{
    auto *socket = new QUdpSocket(owner);
    if (!socket->bind(QHostAddress::AnyIPv4, ScanPiano::Port, QUdpSocket::ShareAddress)) {
        Debugger::LogError("datagrams: " + socket->errorString().toStdString());
        delete socket;
        return false;
    }
    ScanPiano::Port = socket->localPort(); // 0 leaves the choice to the system
    QObject::connect(socket, &QUdpSocket::readyRead, owner, [socket, hear = std::move(hear)] {
        while (socket->hasPendingDatagrams())
            hear(socket->receiveDatagram().data());
    });
    return true;
}
