#pragma once
#include "engine/SceneScript.h"

/// Listens for datagrams on the port on which pianos announce themselves, and sends single ones.
class UDPManager : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("NetController has one")
    Q_PROPERTY(bool listening MEMBER m_listening NOTIFY received)
    Q_PROPERTY(QString receiveData MEMBER receiveData NOTIFY received) // the last datagram in hex
    Q_PROPERTY(QString sendData MEMBER sendData NOTIFY received)       // and as text
public:
    using QObject::QObject;
    using Action = std::function<void(const QString &receiveData, const QString &sendData)>;

    Q_INVOKABLE void ThreadRecvive();
    static bool UDPSendMessage(const QString &remoteIP, int remotePort, const QByteArray &sendbytes);
    static int Portnumber();
    void SetReceiveCallBack(Action action) { ReceiveCallBack = std::move(action); }

    Action ReceiveCallBack; ///< nothing calls it: what is received is logged anyway

signals:
    void received();

private:
    QString receiveData, sendData;
    bool m_listening = false;
};

/// The test page "NetController".
class NetController : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(UDPManager *udp READ udp CONSTANT)
    Q_PROPERTY(QString ping MEMBER m_ping NOTIFY pingChanged)
public:
    UDPManager *udp() { return &m_udp; }
    Q_INVOKABLE void send(const QString &address, const QString &text);
    Q_INVOKABLE void measure(const QString &address);
    static void ReceiveUDPMessage(const QString &receiveData, const QString &sendData);
    void Awake() override { m_udp.SetReceiveCallBack(ReceiveUDPMessage); }

signals:
    void pingChanged();

private:
    void setPing(const QString &text);
    UDPManager m_udp;
    QString m_ping;
};
