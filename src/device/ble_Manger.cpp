#include "device/ble_Manger.h"

#include "base/Debugger.h"
#include "base/Files.h"
#include "device/bluetooth/BleCentral.h"
#include "device/bluetooth/BleDevices.h"
#include "device/communicationManger.h"
#include "engine/Device.h"
#include "engine/Pages.h"
#include "shell/EditorPages.h"

static const PageEntry connectionPanel{"ble", "Device/ConnectionPanel"};

void ble_Manger::open() { Pages::get().open("ble"); }
void ble_Manger::close() { Pages::get().close("ble"); }

void ble_Manger::Awake()
{
    bleManger = this;
    bleBg_isShow = true;
    search();
    readOldAddress();
}

void ble_Manger::onDestroy()
{
    bleManger = nullptr;
    bleBg_isShow = false;
    if (communicationManger::instance)
        communicationManger::instance->StopscanPiano();
}

void ble_Manger::search()
{
    m_deaf = !communicationManger::instance || !communicationManger::instance->OnscanPiano();
    if (!m_deaf)
        invokeLater(SearchSeconds, [this] {
            m_searchedLong = true;
            emit changed();
        });
    emit changed();
}

void ble_Manger::OnBreakLink()
{
    if (auto *manager = communicationManger::instance)
        manager->disconnectPiano();
}

void ble_Manger::setHelp(bool shown)
{
    m_help = shown;
    emit changed();
}

void ble_Manger::readOldAddress()
{
    const auto read = [folder = std::filesystem::path(Device::get().dataFolder().toStdString())]() -> std::optional<std::string> {
        try {
            std::filesystem::create_directory(folder / "PianoAddress");
            return base::readFile(folder / "OldBleAddress.txt");
        } catch (const std::system_error &) {
            return std::nullopt;
        }
    };
    runTask("old address", 10, read, [this](const TaskResult<std::optional<std::string>> &text) {
        if (text)
            OldBleAddress = QString::fromStdString(**text).remove(' ').remove('\r').remove('\n');
        else
            Debugger::Log(OldBleAddress.toStdString());
    });
}

void ble_Manger::OnSocket()
{
    iswifi = !iswifi;
    emit changed();
}

void ble_Manger::OnShuaXin()
{
    bleIsOff = false;
    emit changed();
    BleDevices::open();
}

void ble_Manger::BleSwitchClick()
{
    if (std::exchange(bleIsOff, true))
        return;
    Debugger::Log("蓝牙已关闭");
    ScanOver();
    if (!TextAddress.isEmpty())
        BleCentral::get().disconnectFrom();
    choose({}, {});
}

void ble_Manger::choose(const QString &name, const QString &address)
{
    TextName = name;
    TextAddress = BADDR = address;
    if (bleManger)
        emit bleManger->changed();
}

void ble_Manger::ScanOver()
{
    if (BleDevices::instance)
        BleDevices::instance->ScanOver();
}

void ble_Manger::OnBack() { BleCentral::shutDown(); }

void ble_Manger::creatMistakeMessgeBox(const QString &text) { EditorPages::IntentShow(text, 1); }
