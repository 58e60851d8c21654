#include "device/ble_Manger.h"

#include "device/communicationManger.h"
#include "engine/Pages.h"

static const PageEntry connectionPanel{"ble", "Device/ConnectionPanel"};

void ble_Manger::open() { Pages::get().open("ble"); }
void ble_Manger::close() { Pages::get().close("ble"); }

void ble_Manger::Awake()
{
    bleManger = this;
    bleBg_isShow = true;
    search();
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
    deaf = !communicationManger::instance || !communicationManger::instance->OnscanPiano();
    if (!deaf)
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
    help = shown;
    emit changed();
}
