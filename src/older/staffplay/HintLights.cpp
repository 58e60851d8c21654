#include "older/staffplay/HintLights.h"

#include "base/Debugger.h"
#include "device/lights/LightColors.h"
#include "webapi/ToolImage.h"

using ToolBox::ToolImage;

void HintLights::GetLight()
{
    whiteLight = LightColors::read(LightColors::fileOf(LightColors::White)).value_or(whiteLight);
    blackLight = LightColors::read(LightColors::fileOf(LightColors::Black)).value_or(blackLight);
    BGLight = LightColors::read(LightColors::fileOf(LightColors::Background)).value_or(BGLight);
}

void HintLights::sendLight(int keyNum, const QColor &light)
{
    LDString += ToolImage::intToSring_fixedlength(keyNum, 2).toLatin1();
    for (int channel : {light.red(), light.green(), light.blue()})
        LDString += ToolImage::intToSring_fixedlength(channel, 3).toLatin1();
}

QByteArray HintLights::sendLightToBle()
{
    constexpr int Room = 12 * 11, StepsToWait = 4;
    if (LDString.isEmpty() || DengNum++ < StepsToWait)
        return {};
    const QByteArray text = "SD" + LDString.left(Room).leftJustified(Room, '0') + "LY";
    LDString.remove(0, Room);
    if (LDString.isEmpty())
        DengNum = 0;
    else
        Debugger::Log(text.toStdString());
    return text;
}
