#pragma once
#include "older/link/OlderHandler.h"
#include "older/liveroom/KeyRelay.h"

/// Reads what the piano says over the older text link while the home scene is on top: the keys that it reports for an older
/// class or call, its answers to the commands of PianoResync, and how far it is with a song.
class BLE_messge_Manger_Ble : public OlderHandler {
    Q_OBJECT
public:
    static inline PianoResync resync;
    static inline KeyRelay relay{resync};
    /// Key text for the others, with the keys of one frame.
    static inline base::Event<const QByteArray &> keysCollected;

    /// A key line that the piano is to send again. Nothing asks for one yet.
    struct ApplyBuFaData {
        int BufaNum = 0, BufaIndex = 0;
    };
    QList<ApplyBuFaData> DBArray;

protected:
    bool step(double dt) override;

private:
    struct Kind;
    void take(const QByteArray &line);
    void takeKey(const QByteArray &line);
    void ApplyBufa(double dt);

    QByteArray exceptionDateString1, PianoMessgeSum;
    int SendIndex = 0, num456 = 0, num789 = 0;
    double m_untilQuery = 0;
};
