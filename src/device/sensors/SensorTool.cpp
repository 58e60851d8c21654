/*
 * Holds the common course of the Bluetooth tool scenes: landscape on waking, a link to the chosen
 * device, the commands that close the calibration mode, and the return to the main scene.
 */
#include "device/sensors/SensorTool.h"

#include "account/SeverLoad.h"
#include "device/ble_Manger.h"
#include "engine/Device.h"
#include "engine/Scenes.h"
#include "shell/SceneSwitch.h"

SensorTool::SensorTool(const char *scene, BleLink *link, QObject *parent) : SceneScript(parent), m_scene(scene), m_link(link)
{
    // As its QObject parent, the script deletes the link when it is destroyed itself.
    link->setParent(this);
    setKeepsRealTime(true);
}

void SensorTool::Awake() { Device::get().setLandscape(true); }

void SensorTool::startLink() { m_link->Initialize(ble_Manger::TextName, ble_Manger::TextAddress); }

void SensorTool::leaveMode(void (BleLink::*send)(const QByteArray &command))
{
    constexpr int GapMs = 200; // commands have no end mark: only a gap parts them
    if (!m_link->Connected())
        return;
    (m_link->*send)("JZ+OK");
    BleCentral::get().pause(GapMs);
    (m_link->*send)("JZ+SET+OK");
}

void SensorTool::leaveScene()
{
    auto &scenes = Scenes::get();
    if (!scenes.isLoaded(SceneSwitch::MainScene)) // it was loaded alone
        return void(scenes.load(SeverLoad::SceneName));
    // The script ends with its scene, so nothing after this call uses a member.
    scenes.unload(m_scene);
    Device::get().setFullScreen(false);
    SceneSwitch::restoreDevice();
    SceneSwitch::returned.raise();
    scenes.setShown(SceneSwitch::MainScene, true);
}
