#include "device/sensors/tiaoshiManger.h"

#include "base/Debugger.h"
#include "base/Files.h"
#include "device/ble_Manger.h"
#include "device/sensors/BLE_messge_Manger_tiaoshi.h"
#include "engine/Device.h"
#include "engine/Scenes.h"

#include <cmath>

static const SceneEntry debugScene{tiaoshiManger::SceneName, "Device/SensorDebugScene"};

static constexpr float FullForce = 6000;

static std::filesystem::path tablePath() { return Device::get().dataFolder().toStdString() + "/pianoDate.txt"; }

static QString figureText(float value)
{
    return std::isfinite(value) ? QString::fromStdString(sensors::decimalText(value)) : "—";
}

static Fetched<sensors::PianoDate> readTable(const std::filesystem::path &path)
{
    try {
        if (const auto text = base::readFile(path))
            return sensors::PianoDate::read(*text);
        Debugger::Log(path.string());
        base::writeFile(path, "");
        return sensors::PianoDate();
    } catch (const std::system_error &e) {
        Debugger::Log(e.what());
        return Fetched<sensors::PianoDate>::failed("无法读取钢琴配置文件");
    }
}

static bool writeTable(const std::filesystem::path &path, const std::string &text)
{
    try {
        if (const auto before = base::readFile(path); before && !sensors::PianoDate::read(*before).isWhole)
            base::setAside(path, "it has a bad line"); // the values behind that line would be lost
        base::writeFile(path, text);
        return true;
    } catch (const std::system_error &e) {
        Debugger::Log(e.what());
        return false;
    }
}

tiaoshiManger::tiaoshiManger(QObject *parent) : SensorTool(SceneName, new BLE_messge_Manger_tiaoshi, parent)
{
    connect(static_cast<BLE_messge_Manger_tiaoshi *>(link()), &BLE_messge_Manger_tiaoshi::keyReported, this,
            &tiaoshiManger::show);
    connect(link(), &BleLink::lost, this, [this] {
        for (int key = 1; key <= sensors::KeyCount; ++key)
            m_lights.setPressed(key, false);
    });
}

void tiaoshiManger::Start()
{
    startLink();
    m_file.start({.fetch = [path = tablePath()] { return readTable(path); },
                  .show = [this](const sensors::PianoDate &table) { pianoDate = table; },
                  .needsNetwork = false});
}

void tiaoshiManger::show(const sensors::KeyRecord &record)
{
    using sensors::KeyRecord;
    if (record.type == KeyRecord::Pressed || record.type == KeyRecord::Released)
        m_lights.setPressed(record.key, record.type == KeyRecord::Pressed);
    if (record.type != KeyRecord::Force)
        return;
    const float configured = pianoDate.values[record.key - 1], coefficient = configured != 0 ? FullForce / configured : NAN;
    m_figures = {QString::number(record.key), QString::number(record.value), figureText(configured), figureText(coefficient),
                 figureText(coefficient * float(record.value))};
    emit figuresChanged();
}

void tiaoshiManger::replace(const QString &keyNum, const QString &Power)
{
    const int key = sensors::wholeNumber(keyNum.toStdString()).value_or(0);
    const auto value = sensors::decimalNumber(Power.toStdString());
    if (!sensors::isKey(key))
        return tell("键号要填 1 到 88 的整数");
    if (!value)
        return tell("配置值要填一个数字");
    pianoDate.values[key - 1] = *value;
    oldPower = figureText(*value);
    emit oldPowerChanged();
}

void tiaoshiManger::DateToText()
{
    if (m_file.state() != LoadState::Ready)
        return;
    const auto write = [path = tablePath(), text = pianoDate.write()] { return writeTable(path, text); };
    runWrite("pianoDate", 10, write, [this](const TaskResult<bool> &written) {
        tell(written && *written ? " 已保存蓝牙地址为:" + ble_Manger::TextAddress + "钢琴配置文件" : "钢琴配置文件保存失败");
    });
}

void tiaoshiManger::tell(const QString &messge)
{
    m_messge = messge;
    emit messgeChanged();
}
