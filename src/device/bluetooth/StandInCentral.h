#pragma once
#include "device/bluetooth/BleCentral.h"

class QTcpSocket;

/// The radio that reaches the sensor boards of qinfang-piano, over loopback.
class StandInCentral : public BleCentral {
public:
    explicit StandInCentral(quint16 port) : m_port(port) {}
    ~StandInCentral() override;

    void scan() override;
    void stopScan() override;

private:
    void open(const QString &address) override;
    void listen(const BleCharacteristic &characteristic) override;
    void send(const BleCharacteristic &characteristic, const QByteArray &bytes) override;
    void close() override;
    void drop() override;

    /// Calls the board at 127.0.0.`host`; `heard` gets the words of each of its lines.
    QTcpSocket *call(int host, std::function<void(QTcpSocket *, const QStringList &)> heard);
    void hangUp(QTcpSocket *socket);
    void say(const QStringList &words);

    const quint16 m_port;
    QList<QTcpSocket *> m_probes;
    QTcpSocket *m_socket = nullptr;
};
