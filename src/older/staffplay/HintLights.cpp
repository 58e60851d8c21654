/*
 * Queues keys with their colours as groups of eleven digits and cuts the queue into texts of one
 * fixed length. GetLight replaces the default colours, sendLight appends to LDString, and
 * sendLightToBle, called once a step, takes up to twelve groups from its front.
 */
#include "older/staffplay/HintLights.h"

#include "base/Debugger.h"
#include "base/Files.h"
#include "device/lights/LightColors.h"
#include "webapi/ToolImage.h"

using ToolBox::ToolImage;

// Of a damaged file, the numbers before the damage count.
static void readColour(QColor &light, LightColors::Target target)
{
    const auto text = base::readFile(LightColors::fileOf(target).toStdString()).value_or("");
    const QStringList lines = QString::fromStdString(text).remove(QChar::ByteOrderMark).remove(u' ').remove(u'\r').split(u'\n');
    int channels[] = {light.red(), light.green(), light.blue()};
    for (int i = 0; i < 3; ++i) {
        bool isNumber = false;
        const int value = lines.value(i).toInt(&isNumber);
        // Channels from the bad line on keep their earlier values: 7, 8, 256 over a blue of 255
        // gives 7, 8, 255.
        if (!isNumber || value < 0 || value > 255)
            break;
        channels[i] = value;
    }
    light = QColor(channels[0], channels[1], channels[2]);
}

void HintLights::GetLight()
{
    readColour(whiteLight, LightColors::White);
    readColour(blackLight, LightColors::Black);
    readColour(BGLight, LightColors::Background);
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
    // The count rises only while keys are queued and is cleared when the queue is empty, so a
    // remainder follows in the very next step.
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
