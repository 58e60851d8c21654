#include "practice/settings/KeyCalibration.h"

#include "base/Debugger.h"
#include "device/PianoHandle.h"
#include "device/sensors/CalibrationSlot.h"
#include "piano/PianoGateway.h"
#include "practice/settings/Game4Configure.h"

using QK::Piano::Communication::Manager::PianoGateway;

void KeyCalibration::Start()
{
    on(PianoGateway::HandlePianoStarted, [this](auto &) { fetch(); });
    fetch();
}

void KeyCalibration::fetch()
{
    const auto slot = CalibrationSlot::ofConnected();
    if (!slot || !PianoHandle::isConnected())
        return;
    if (std::exchange(m_slot, slot->key()) != slot->key() && std::exchange(m_minPowers, {}) != MinPowers{})
        emit changed();
    const auto ask = [slot = *slot] { return slot.read(); };
    runTask("calibration", 30, ask, [this](const TaskResult<std::optional<CalibrationSlot::Content>> &reply) {
        if (reply && reply->text.isEmpty())
            return Debugger::Log("没有校准过钢琴");
        if (!reply || !parse(reply->text, m_minPowers))
            Debugger::Log("网络未连接,请检查网络");
        emit changed();
    });
}

score::ForceInputs KeyCalibration::forceInputs() const
{
    score::ForceInputs inputs = Game4Configure::forceInputs();
    inputs.minPower = m_minPowers;
    return inputs;
}

bool KeyCalibration::parse(const QString &text, MinPowers &minPowers)
{
    const QStringList items = QString(text).remove(' ').remove('\r').remove('\n').split(';');
    for (int i = 0; i < score::HighestKey; ++i) {
        bool isNumber = false;
        const qlonglong force = items.value(i).section('|', 1, 1).toLongLong(&isNumber);
        if (!isNumber)
            return false;
        minPowers[score::HighestKey - 1 - i] = force >= 0 && force < 500 ? int(force) : 0;
    }
    return true;
}
