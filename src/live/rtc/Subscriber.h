#pragma once
#include "live/rtc/Link.h"

namespace rtc {

/// Receives the pictures or the sound of one user, and subscribes anew when nothing comes.
class Subscriber : public QObject {
public:
    /// Of the setup, `kind` and `picture` or `sound` count. They may be called once more after the end, and must own what
    /// they use.
    Subscriber(Signalling &signalling, const QString &userId, Connection::Setup setup, int bufferMs);
    ~Subscriber() override;
    void setBufferMs(int milliseconds);
    /// What the user sends would get through.
    bool isConnected() const { return m_isConnected; }

private:
    void subscribe();
    void unsubscribe();
    void join(qint64 handle);
    void answer(const QString &offer);
    void check();

    Signalling &m_signalling;
    const QString m_userId;
    Connection::Setup m_setup;
    int m_bufferMs;
    qint64 m_handle = 0;
    int m_attempt = 0;
    std::unique_ptr<Link> m_link;
    bool m_isConnected = false;
    const std::shared_ptr<std::atomic<bool>> m_received = std::make_shared<std::atomic<bool>>(false);
    QTimer m_watchdog;
    int m_quietChecks = 0, m_fruitlessAttempts = 0;
};

}
