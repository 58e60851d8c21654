#pragma once
#include "device/bluetooth/BleLink.h"
#include "engine/SceneScript.h"

/// What the three Bluetooth tools share: a landscape sub-scene with a link to the device that was chosen in scene "ble".
class SensorTool : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("base of the tools' scripts")
    Q_PROPERTY(BleLink *link READ link CONSTANT)
public:
    BleLink *link() { return m_link; }

    void Awake() override;
    void Update(double dt) override { m_link->Update(dt); }
    void onDestroy() override { m_link->OnBack(); }

protected:
    /// Takes the link over.
    SensorTool(const char *scene, BleLink *link, QObject *parent);
    void startLink();
    /// Has the board leave its calibration mode, if the link stands.
    void leaveMode(void (BleLink::*send)(const QByteArray &command));
    /// Ends the scene, and this script with it, and shows the main scene again.
    void leaveScene();

private:
    const char *m_scene;
    BleLink *m_link;
};
