#pragma once
#include "device/bluetooth/BleCentral.h"

#include <QtQml/qqmlregistration.h>

/// A tool's link to the piano's sensor board: connects, waits for the board's service, subscribes a second later.
/// Its script calls Update() every frame.
class BleLink : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to a script")
    Q_PROPERTY(State state READ state NOTIFY stateChanged)
public:
    enum State { Idle, Connecting, Subscribing, Receiving };
    Q_ENUM(State)

    using QObject::QObject;

    /// Starts anew, also when it is connected.
    void Initialize(const QString &TextName, const QString &TextAddress);
    /// Connects when idle, disconnects when connected.
    Q_INVOKABLE void OnConnect();
    /// Ends the link, after what has been sent.
    void OnBack() { disconnect({}); }
    void disconnect(std::function<void(const QString &address)> action);

    /// To the characteristic that also notifies.
    void SendBytes(const QByteArray &data);
    /// To the calibration service.
    void sendData(const QByteArray &text);
    void SendByte(quint8 value) { sendData(QByteArray(1, char(value))); }

    State state() const { return m_state; }
    bool Connected() const { return m_state >= Subscribing; }

    virtual void Update(double dt);

signals:
    void stateChanged();
    void received(const QByteArray &bytes);
    /// A link that stood has ended, by itself or to start anew.
    void lost();

private:
    void deviceConnected(const QString &address, const QList<BleCharacteristic> &characteristics);
    void setState(State state);

    QString Name, Address;
    State m_state = Idle;
    double m_subscribingTimeout = 0; // seconds
    std::unique_ptr<QObject> m_listening;
};

/// The link of the sensor calibration: one that is lost, or was never made, is asked for every five seconds.
class YJ_ble : public BleLink {
public:
    using BleLink::BleLink;
    void Update(double dt) override;

private:
    double Ble_Timeout = 0; // seconds until the next request; stands still while connected
};
