#pragma once
#include "engine/SceneScript.h"
#include "messaging/Records.h"

/// What the chat does while none of its pages is shown: it hands each new message to whom it concerns, keeps the unsent
/// ones on disk, starts everything anew for another user, and moves the shared clock on.
class ChatService : public SceneScript {
    Q_OBJECT
public:
    void Awake() override;
    void Update(double dt) override;

    /// Live comments go to their list and control messages to the live classes. Rows and bubbles follow the service's
    /// events by themselves.
    static void NewChatDeal(const im::Message &message);
    /// From a timing message's clock value and the own one, both on the clock that starts over at 1,000,000.
    static double timingIntervalMs(double sentMs, double nowMs);

private:
    static void startForUser();
    void saveUnsent();
};
