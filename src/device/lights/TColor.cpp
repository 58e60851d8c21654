#include "device/lights/TColor.h"

QString TColor::label() const
{
    static constexpr std::array Labels{"", "白键颜色", "黑键颜色", "背景色", "前景色"};
    return Labels.at(m_target);
}

void TColor::Awake()
{
    auto read = [file = LightColors::fileOf(m_target)] { return LightColors::read(file); };
    runTask("swatch", 10, read, [this](auto stored) { paint(stored ? **stored : LightColors::presetOf(m_target)); });
}

void TColor::press()
{
    if (isTaskRunning("swatch"))
        return;
    SelectColorPanel::button = m_swatch;
    SelectColorPanel::KeyRecord = m_target;
    SelectColorPanel::CB = true;
    SelectColorPanel::TextSize = false;
    m_sender->SendBytes(m_target >= LightColors::Background ? BLE_messge_Manger_LED::LightsOn : BLE_messge_Manger_LED::LightsOff);
    m_chosen = true;
    emit chosenChanged();
    m_picker->open(label());
}

void TColor::Update(double)
{
    if (*SelectColorPanel::KeyRecord != m_target || !SelectColorPanel::TextSize.take())
        return;
    paint(SelectColorPanel::button);
    m_chosen = false;
    emit chosenChanged();
}

void TColor::paint(const QColor &colour)
{
    m_swatch = colour;
    emit swatchChanged();
}
