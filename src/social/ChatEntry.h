#pragma once
#include "messaging/Records.h"

#include <QDeadlineTimer>
#include <QtQml/qqmlregistration.h>

/// A message as a chat shows it: what a bubble gets. `message.element.localPath` and `localThumbPath` are set only in
/// what this app sends, and stay set once it is sent, for as long as the chat is open.
struct ChatEntry {
    Q_GADGET
    QML_VALUE_TYPE(chatEntry)
public:
    enum State { Sent, Sending, Failed };

    im::Message message;
    State state = Sent;
    double progress = 0; ///< of the upload while it is Sending, 0 to 1
    /// While it is Sending: until then a silent line is tried again. The device's sleep doesn't count.
    QDeadlineTimer patience = {};

    /// Names the message from its first showing on, whatever its state.
    QString key() const { return keyOf(message); }
    // With the sender, since everybody chooses the clientId of their messages.
    static QString keyOf(const im::Message &message) { return message.sender.id + u'/' + message.clientId; }
};
