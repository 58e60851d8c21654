#pragma once
#include <QList>
#include <QString>

/// A received message of the kind that steers a co-host link or a call.
struct ControlMessage {
    QString data;           ///< the text, such as "连线请求100000003"
    QString conversationId; ///< the group's id, or the peer's in a one-to-one chat
    bool isGroup = false;
    QString senderId;        ///< as the service reports it
    qint64 serverTimeMs = 0; ///< when the service took it
    QString messageId;       ///< tells a second delivery from a second message; may be empty
};

/// One that is to be sent.
struct OutgoingControl {
    QString data, conversationId;
    bool isGroup = false;
    bool onlineOnly = false;
};

/// Knows the latest messages, so that one that is delivered again doesn't count again.
class SeenMessages {
public:
    /// True once for each message.
    bool isNew(const ControlMessage &message)
    {
        const QString key =
            message.senderId + u'/' + message.messageId + u'/' + QString::number(message.serverTimeMs) + message.data;
        if (m_keys.contains(key))
            return false;
        if (m_keys.size() == Capacity)
            m_keys.removeFirst();
        m_keys += key;
        return true;
    }

private:
    static constexpr int Capacity = 1000;
    QList<QString> m_keys;
};
