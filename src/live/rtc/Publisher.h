#pragma once
#include "live/rtc/Broadcast.h"
#include "live/rtc/Link.h"

namespace rtc {

/// Takes the user on air and off again. Janus bears only one step at a time, so each is finished before the next begins.
class Publisher : public QObject {
    Q_OBJECT
public:
    Publisher(Signalling &signalling, std::shared_ptr<Broadcast> broadcast);
    ~Publisher() override;
    /// Off air, nothing more is sent from this moment on.
    void setOnAir(bool wanted);

signals:
    /// Three tries in a row have failed.
    void gaveUp();

private:
    enum class State { Idle, Offering, Connecting, OnAir, HangingUp };
    void proceed();
    void offer();
    void take(const QJsonObject &event);
    void fail(const QString &why);
    void hangUp();
    void rest();
    void enter(State state);

    Signalling &m_signalling;
    const qint64 m_handle;
    const std::shared_ptr<Broadcast> m_broadcast;
    std::unique_ptr<Link> m_link;
    State m_state = State::Idle;
    bool m_wanted = false;
    int m_failures = 0;
    QTimer m_patience;
};

}
