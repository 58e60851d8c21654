#pragma once
#include "live/rtc/Mailbox.h"
#include "live/rtc/Media.h"

namespace rtc {

/// Brings one user's pictures to the main thread. A busy one finds only the latest, and no message that has grown old.
class Screen : public QObject {
    Q_OBJECT
public:
    /// For any thread; it may outlive the screen.
    std::function<void(const QImage &, const QByteArrayList &messages)> input();
    QImage picture() const { return m_picture; }

signals:
    void pictureChanged();
    void messageCame(const QByteArray &message);

private:
    struct Waiting {
        std::mutex lock;
        QImage picture;
        std::vector<std::pair<QByteArray, capture::Time>> messages;
    };
    void take();

    Mailbox m_mailbox;
    const std::shared_ptr<Waiting> m_waiting = std::make_shared<Waiting>();
    QImage m_picture;
};

}
