#pragma once
#include "older/liveroom/KeyRelay.h"

/// Turns the sensor lines of a piano that doesn't report whole keys into items of key text. No piano sends such lines to
/// the app today. Once a part of BLE_messge_Manger_Ble.
class SensorKeys {
public:
    explicit SensorKeys(PianoResync &resync) : m_resync(resync) {}

    /// The item for a line of 22 characters: a key's force once it is known, or its release. Empty for all others.
    /// The line holds the key, the sensors that it has passed ("EE" when it leaves its rest, "AA", "AB", "AC", and "BA" on
    /// its way back), and time and distance there, in hexadecimal digits.
    QByteArray YCPainoDataDeal(const QByteArray &line);

private:
    struct YCPianoDataStruct {
        int timeLine = 0, aTime = 0, aDistance = 0;
        bool hasPassedB = false;
    };
    int keyPower(int key, int time, int distance) const;
    static QByteArray dataToDG(int key, int force, int timeMs);

    PianoResync &m_resync;
    std::array<YCPianoDataStruct, KeyRelay::Pedal + 1> yCPianoDataStructArray;
};
