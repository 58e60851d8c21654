#pragma once
#include "base/Event.h"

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

/// The entrance of live classes and calls to the two outside services, real-time video and messaging. Main thread.
class KAVUEntrance {
public:
    /// Raised by the chat's dispatcher, once for each control message of another user: those that begin with "连线", and
    /// those that begin with "通话".
    static inline base::Event<const ControlMessage &> TokenMessgeDeal_event, TokenMessgeDeal1_event;
};
