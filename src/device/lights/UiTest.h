#pragma once
#include "device/lights/BLE_messge_Manger_LED.h"
#include "device/lights/Quit1.h"

/// The script of the light settings "LED": brightness and exit.
class UiTest : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(BLE_messge_Manger_LED *sender MEMBER m_sender NOTIFY setUp)
    Q_PROPERTY(Quit1 *quit MEMBER m_quit NOTIFY setUp)
    Q_PROPERTY(bool hasBrightness READ hasBrightness CONSTANT)
public:
    static inline QString num; ///< the step of the brightness buttons; nothing gives them one

    bool hasBrightness() const { return !num.isEmpty(); }
    /// Compose a command for brighter or dimmer, unless one is pending.
    Q_INVOKABLE void LonAddition() { composeBrightness('R'); }
    Q_INVOKABLE void LonSubtract() { composeBrightness('L'); }
    /// Sends the pending one.
    Q_INVOKABLE void DataTransmission();
    Q_INVOKABLE void exit();

    void Awake() override;

signals:
    void setUp();

private:
    void composeBrightness(char direction);

    BLE_messge_Manger_LED *m_sender = nullptr;
    Quit1 *m_quit = nullptr;
    QByteArray m_pending;
};
