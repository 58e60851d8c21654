#pragma once
#include "base/Settings.h"

#include <QObject>
#include <QTimer>

#include <deque>
#include <functional>

/// A characteristic of a peripheral. A short identifier is four characters ("FFE1"), any other its 128-bit text.
struct BleCharacteristic {
    QString service, uuid;

    /// The wide form that the piano's module gives a short identifier.
    static QString FullUUID(const QString &uuid) { return "6E40" + uuid + "-B5A3-F393-E0A9-E50E24DCCA9E"; }
    static bool IsEqual(const QString &uuid1, const QString &uuid2);
    bool operator==(const BleCharacteristic &other) const { return IsEqual(service, other.service) && IsEqual(uuid, other.uuid); }
};

/// The phone's Bluetooth LE radio, with one link at a time: docs/sensor-board.md. What is asked of the link is done in
/// order and outlives the screen that asked, so that last commands go out before the link is closed. Main thread.
class BleCentral : public QObject {
    Q_OBJECT
public:
    /// Chooses the body. Nothing touches the radio before the first get().
    static void configure(const base::Settings &settings, bool standInByDefault);
    static BleCentral &get();
    /// At the end of the app: waits for what is still to be sent, two seconds at most.
    static void shutDown();

    virtual void scan() = 0;
    virtual void stopScan() = 0;

    /// Ends the present link first. An attempt at that address which is still under way is left to go on.
    void connectTo(const QString &address);
    // Both do nothing without a link. Writes ask for a response, but tell nothing of it.
    void subscribe(const BleCharacteristic &characteristic);
    void write(const BleCharacteristic &characteristic, const QByteArray &bytes);
    /// Holds back what is asked next.
    void pause(int durationMs);
    /// Ends the link or the attempt; `disconnected` is not raised for it.
    void disconnectFrom(std::function<void()> done = {});

signals:
    void found(const QString &name, const QString &address);
    /// There is no adapter, or it is off.
    void scanFailed();
    void connected(const QString &address, const QList<BleCharacteristic> &characteristics);
    void notified(const QString &address, const QByteArray &bytes);
    /// The link is lost, or could not be made.
    void disconnected(const QString &address);

protected:
    BleCentral();

    // What a body does. It reports from the event loop, never from within these calls.
    virtual void open(const QString &address) = 0;
    virtual void listen(const BleCharacteristic &characteristic) = 0;
    virtual void send(const BleCharacteristic &characteristic, const QByteArray &bytes) = 0;
    /// Ends the link once all writes are through.
    virtual void close() = 0;
    /// Forgets the link at once, and reports nothing more of it.
    virtual void drop() = 0;

    // What it reports.
    void opened(const QList<BleCharacteristic> &characteristics);
    void received(const QByteArray &bytes);
    void ended();

private:
    enum class Link { None, Opening, Open, Closing };
    void enqueue(std::function<void()> step);
    void proceed();
    bool isHeld() const { return m_pause.isActive() || m_link == Link::Closing; }

    std::deque<std::function<void()>> m_steps;
    Link m_link = Link::None;
    QString m_address;
    QString m_attempt; // the address that was asked for last, until it has answered or failed
    QTimer m_pause, m_patience;
};
