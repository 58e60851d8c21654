#include "device/ble_Manger.h"

#include "device/communicationManger.h"
#include "shell/EditorPages.h"

void ble_Manger::Awake()
{
    bleManger = this;
    bleBg_isShow = false;
}

void ble_Manger::onDestroy()
{
    if (bleManger != this)
        return;
    bleManger = nullptr;
    if (bleBg_isShow && communicationManger::instance)
        communicationManger::instance->StopscanPiano();
    bleBg_isShow = false;
}

void ble_Manger::open()
{
    if (bleBg_isShow)
        return;
    bleBg_isShow = true;
    if (auto *pages = EditorPages::instance) {
        wasParked = !pages->shown().contains("Bluetooth");
        pages->OnBluetoothHide();
    }
    search();
}

void ble_Manger::close()
{
    if (!bleBg_isShow)
        return;
    bleBg_isShow = help = false;
    if (auto *manager = communicationManger::instance)
        manager->StopscanPiano();
    if (auto *pages = EditorPages::instance) {
        if (wasParked)
            pages->OnBluetoothShow();
        else if (EditorPages::BleNum == 1 || EditorPages::BleSing == 1)
            pages->OnBleButtonOpen();
        else
            pages->OnBleButtonClose();
    }
    emit changed();
}

void ble_Manger::search()
{
    deaf = !communicationManger::instance || !communicationManger::instance->OnscanPiano();
    emit changed();
}

void ble_Manger::OnBreakLink()
{
    if (auto *manager = communicationManger::instance)
        manager->disconnectPiano();
}

void ble_Manger::setHelp(bool shown)
{
    help = shown;
    emit changed();
}
