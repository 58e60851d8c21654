#pragma once
#include "older/link/OlderHandler.h"

/// Brings the keys of the older text link to the falling-notes game, "game3".
class BLE_messge_Manger3 : public OlderHandler {
    bool step(double dt) override;
    QByteArray m_text;
};

/// The same for whack-a-mole, "WAMM", which hears only the keys of the older form.
class Ble_message_mouse : public OlderHandler {
    bool step(double dt) override;
    QByteArray m_text;
};

/// The older text link of the creation editor, "game5": keys go into the running take.
class BLE_messge_Manger5 : public OlderHandler {
public:
    void Awake() override;
    /// Waits until the piano has confirmed that it reports its keys.
    void SendBytes(const QString &data);
    /// The same every second until the piano says that it is ready to start.
    void repeat(const QString &data);

private:
    bool step(double dt) override;
    void readAnswers();
    bool deal(QByteArrayView answer);

    QByteArray exceptionDateString, exceptionDateString1;
    QStringList YJStringList;
    QString oldBleData;
    double oldBleDataTime = 0;
};
