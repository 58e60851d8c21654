#include "live/rtc/Screen.h"

#include "live/rtc/Broadcast.h"

#include <QPointer>

namespace rtc {

std::function<void(const QImage &, const QByteArrayList &)> Screen::input()
{
    return [this, waiting = m_waiting, address = m_mailbox.address()](const QImage &picture, const QByteArrayList &messages) {
        std::lock_guard guard(waiting->lock);
        for (const QByteArray &message : messages)
            waiting->messages.emplace_back(message, capture::now());
        if (std::exchange(waiting->picture, picture).isNull())
            address.post([this] { take(); });
    };
}

void Screen::take()
{
    std::unique_lock guard(m_waiting->lock);
    m_picture = std::exchange(m_waiting->picture, {});
    const auto messages = std::exchange(m_waiting->messages, {});
    guard.unlock();

    const QPointer alive(this);
    emit pictureChanged();
    for (const auto &[message, time] : messages)
        if (alive && capture::now() - time < Broadcast::MessageLife)
            emit messageCame(message);
}

}
