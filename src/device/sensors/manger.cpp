#include "device/sensors/manger.h"

#include "base/Debugger.h"
#include "engine/FrameClock.h"
#include "engine/Scenes.h"
#include "shell/EditorPages.h"

#include <QCoreApplication>

static const SceneEntry consoleScene{manger::SceneName, "Device/SensorConsoleScene"};

manger::manger(QObject *parent) : SensorTool(SceneName, new BleLink, parent)
{
    QList<buttomSp> keys;
    for (int key = 1; key <= sensors::KeyCount; ++key)
        keys += buttomSp{key};
    m_keys.set(keys);
    connect(link(), &BleLink::received, this, [this](const QByteArray &bytes) {
        for (const std::string &line : m_lines.add({bytes.constData(), size_t(bytes.size())}))
            take(sensors::ConsoleReply(line));
    });
    connect(link(), &BleLink::lost, this, [this] {
        m_lines = {};
        m_reads = m_calibrations = {};
        setState(Idle);
    });
}

void manger::onDestroy()
{
    retrun();
    SensorTool::onDestroy();
}

void manger::keyClick(int keyNum)
{
    if (!sensors::isKey(keyNum))
        return;
    nowkey = keyNum;
    emit nowkeyChanged();
}

void manger::readJZ()
{
    if (m_state != Calibrating)
        return;
    m_reads.ask(m_lastRead = nowkey, FrameClock::get().realNow());
    sendData("JZ+R" + QString::number(nowkey));
}

void manger::goJZ()
{
    m_lastSelected = nowkey;
    sendData("JZ+B" + QString::number(nowkey));
    setState(KeySelected);
}

void manger::AJZOver()
{
    if (m_state == KeySelected)
        m_calibrations.ask(m_lastSelected, FrameClock::get().realNow());
    sendData("JZ+OK");
    setState(Calibrating);
}

void manger::JZM(const QString &duankouNum, const QString &limingNum)
{
    if (m_state != Calibrating)
        return;
    const int value = sensors::wholeNumber(limingNum.toStdString()).value_or(-1);
    if ((duankouNum != "A" && duankouNum != "B") || value < 0)
        return EditorPages::OnProtmptPageShow("敏感值要填一个不小于 0 的整数");
    sendData("JZ+M" + QString::number(nowkey) + '+' + duankouNum + QString::number(value));
}

void manger::retrun() { leaveMode(&BleLink::sendData); }

void manger::quit() { QCoreApplication::quit(); }

void manger::take(const sensors::ConsoleReply &reply)
{
    if (reply.entered)
        setState(Calibrating);
    if (reply.isLogged)
        Debugger::Log(reply.message);
    if (!reply.message.empty()) {
        readShow = "消息提示：" + QString::fromStdString(reply.message);
        emit readShowChanged();
    }
    const double now = FrameClock::get().realNow();
    if (const auto &ends = reply.sensitivities) {
        buttomSp button = m_keys.all()[m_reads.answered(ends->key, now, m_lastRead ? m_lastRead : nowkey) - 1];
        button.sensitivityA = "A的敏感值:" + QString::fromStdString(ends->a);
        button.sensitivityB = "B的敏感值:" + QString::fromStdString(ends->b);
        m_keys.change(button.keyNum - 1, button);
    }
    if (const auto &ends = reply.calibration) {
        buttomSp button = m_keys.all()[m_calibrations.answered(ends->key, now, m_lastSelected ? m_lastSelected : nowkey) - 1];
        button.valueA = "A的校准值:" + QString::fromStdString(ends->a);
        button.valueB = "B的校准值:" + QString::fromStdString(ends->b);
        m_keys.change(button.keyNum - 1, button);
    }
    if (reply.wantsRead)
        readJZ();
    if (reply.number.value_or(0) != 0) {
        date = *reply.number;
        emit dateChanged();
    }
}

void manger::setState(State state)
{
    if (std::exchange(m_state, state) != state)
        emit stateChanged();
}
