#pragma once
#include "base/Event.h"
#include "social/ChatService.h"

class QObject;

/// The entrance of live classes and calls to the two outside services, real-time video and messaging. Main thread.
class KAVUEntrance {
public:
    static inline base::Event<const ControlMessage &> &TokenMessgeDeal_event = ChatService::TokenMessgeDeal_event,
                                                      &TokenMessgeDeal1_event = ChatService::TokenMessgeDeal1_event;

    /// Gives the settings holder the encoding of classes and calls.
    static void Init();

    /// How a send has ended: with the message's server time, or with a text for the user.
    struct Sent {
        qint64 serverTimeMs = 0;
        QString failure;
        explicit operator bool() const { return failure.isEmpty(); }
    };
    /// Sends a control message. `done` is not called when `owner` is gone.
    static void sendTokenMessge(const QString &data, const QString &id, bool isGroup1, bool online, QObject *owner = nullptr,
                                std::function<void(const Sent &)> done = {});
    /// Rides on the next frame of the own video. From any thread.
    static void sendSEIMsg(const QString &seiMsg);

    static void Camere_Switch(bool isON, bool frontCamera = true);
    static void Microphone_Switch(bool isON);
    static bool isMicrophoneOn();
    /// From the front camera to the back one, or the other way.
    static void qieHuanCamere();
};
