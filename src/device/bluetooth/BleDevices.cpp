#include "device/bluetooth/BleDevices.h"

#include "account/SeverLoad.h"
#include "base/Debugger.h"
#include "device/ble_Manger.h"
#include "device/bluetooth/BleCentral.h"
#include "device/sensors/YJTS2.h"
#include "device/sensors/manger.h"
#include "device/sensors/tiaoshiManger.h"
#include "engine/Device.h"
#include "engine/Scenes.h"
#include "engine/Texts.h"
#include "shell/EditorPages.h"
#include "shell/SceneSwitch.h"

static const SceneEntry devicesScene{BleDevices::SceneName, "Device/BleScene"};

static constexpr double ScanSeconds = 6;
static constexpr int MostPeripherals = 200;

void BleDevices::open()
{
    auto &scenes = Scenes::get();
    if (SceneSwitch::isBusy() || scenes.isLoaded(SceneName))
        return;
    if (scenes.loaded().size() > 1)
        return EditorPages::OnProtmptPageShow("请先回到主页，再使用蓝牙工具");
    scenes.loadOnTop(SceneName);
}

void BleDevices::close()
{
    auto &scenes = Scenes::get();
    if (SceneSwitch::isBusy())
        return;
    if (!scenes.isLoaded(SceneSwitch::MainScene)) // it was loaded alone
        return void(scenes.load(SeverLoad::SceneName));
    scenes.setShown(SceneSwitch::MainScene, true);
    scenes.unload(SceneName);
}

void BleDevices::Awake()
{
    instance = this;
    Scenes::get().setShown(SceneSwitch::MainScene, false);
    connect(&BleCentral::get(), &BleCentral::found, this, [this](const QString &name, const QString &address) {
        if (m_scanning)
            AddPeripheral(name, address);
    });
    connect(&BleCentral::get(), &BleCentral::scanFailed, this, [this] {
        m_radioFailed = true;
        ScanOver();
    });
    OnScan();
}

void BleDevices::onDestroy()
{
    ScanOver();
    instance = nullptr;
}

void BleDevices::Update(double dt)
{
    if (m_scanning && (onScanTime += dt) >= ScanSeconds)
        ScanOver();
}

void BleDevices::OnScan()
{
    m_peripheralList.set({});
    onScanTime = 0;
    m_scanning = true;
    m_radioFailed = false;
    emit scanChanged();
    BleCentral::get().scan();
}

void BleDevices::ScanOver()
{
    if (!std::exchange(m_scanning, false))
        return;
    Debugger::Log("onScanTime = 0");
    BleCentral::get().stopScan();
    emit scanChanged();
}

void BleDevices::AddPeripheral(const QString &name, const QString &address)
{
    const auto &all = m_peripheralList.all();
    const auto known = std::ranges::find(all, address, &Peripheral::address);
    if (known == all.end() && all.size() < MostPeripherals)
        m_peripheralList.append({{name, address}});
    else if (known != all.end() && !name.isEmpty() && known->name != name)
        m_peripheralList.change(int(known - all.begin()), {name, address});
    emit scanChanged();
}

QString BleDevices::listState() const
{
    return !m_peripheralList.isEmpty() ? "ready" : m_radioFailed ? "failed" : m_scanning ? "loading" : "empty";
}

void BleDevices::openTool(int tool)
{
    if (tool == Calibration && !CalibrationSlot::ofConnected())
        return EditorPages::showNoPiano(Texts::NoPiano);
    const QString scene = tool == Calibration ? YJTS2::SceneName : tool == Console ? manger::SceneName : tiaoshiManger::SceneName;
    startRoutine(SceneSwitch::enter(scene, [this] {
        Scenes::get().setShown(SceneName, false);
        Device::get().setLandscape(true);
        invokeLater(0, [] { Scenes::get().unload(SceneName); }); // the routine has a last step to take
    }));
}

void CentralPeripheralButtonScript::OnPeripheralSelected()
{
    ble_Manger::ScanOver();
    ble_Manger::choose(TextName, TextAddress);
}
