/*
 * Leads the calibration as a state machine that update() and receive() drive together. For a key,
 * update() sends the selection, whose echo opens the reading; stable readings record the value and
 * send the A or B command; after its echo the finishing command goes out and the next key is due.
 * The channel holds one command, so the steps of a pass wait until it is idle. A lost link or a
 * new report of the calibration mode makes the present key start over.
 */
#include "device/sensors/SensorPasses.h"

#include <algorithm>
#include <cmath>

namespace sensors {

namespace {
constexpr float LeastTravel = 10000; // of a B value above the A value
constexpr float LeastJump = 500;     // between two readings that are not stable
constexpr int RecordAtReading = 6, FinishAtReading = 10, SensitivitySteps = 2 * KeyCount;
constexpr double SettleSeconds = 0.6, HoldSeconds = 5, LeaveSeconds = 2.5;
constexpr const char *EnterMode = "JZ+SET", *FinishKey = "JZ+OK", *LeaveMode = "JZ+SET+OK";
}

void SensorPasses::Continue()
{
    // Taken first, because select() sets the key back to 1. Stored pass A at key 12 marks the key
    // test as done, colours keys 1 to 11 and goes on at 12.
    const int pass = m_values.nowPattern, key = m_values.nowKey;
    std::fill_n(UPIsTrue.begin(), pass, true);
    select(pass);
    m_values.nowKey = key;
    for (int below = 1; below < key; ++below)
        m_green.set(below);
    start(pass);
}

void SensorPasses::Modify()
{
    UPIsTrue.fill(true);
    select(m_values.nowPattern);
}

void SensorPasses::select(int pass)
{
    if (pass < 0 || pass >= PassCount || sendsSensitivity() || isLeaving())
        return;
    // When nothing runs, a waiting command belongs to the closing of an ended pass and must still
    // get its echo.
    if (m_running)
        channel.forget(); // sent again later, it would calibrate a key that nobody holds any more
    choose(pass);
}

void SensorPasses::choose(int pass)
{
    m_values.nowPattern = pass;
    m_values.nowKey = 1;
    m_green.reset();
    m_running = false;
    JiaozhunState = Step::Start;
    m_holdTime = -1;
    forgetReadings();
}

void SensorPasses::start(int pass)
{
    if (pass == m_values.nowPattern && (pass == PassA || pass == PassB) && !isLeaving())
        m_running = true;
}

void SensorPasses::setLevels(int levelA, int levelB)
{
    if (sendsSensitivity())
        return;
    m_values.Al = std::clamp(levelA, 1, SensorCalibrationText::Levels);
    m_values.Bl = std::clamp(levelB, 1, SensorCalibrationText::Levels);
}

void SensorPasses::startSensitivity()
{
    if (m_values.nowPattern == Sensitivity && !m_values.firstUncalibratedKey() && !isLeaving())
        m_running = true;
}

int SensorPasses::currentKey() const { return m_running && !sendsSensitivity() ? m_values.nowKey : 0; }

void SensorPasses::finishPass()
{
    UPIsTrue[m_values.nowPattern] = true;
    const auto open = std::ranges::find(UPIsTrue, false);
    // The lowest open pass comes next, even one before the present pass; when none is open, the
    // selection stays.
    choose(open == UPIsTrue.end() ? m_values.nowPattern : int(open - UPIsTrue.begin()));
}

void SensorPasses::forgetReadings()
{
    oldData = 0;
    oldDataNum = 0;
}

void SensorPasses::receive(std::string_view bytes)
{
    m_reader.add(bytes);
    // The awaited command is asked for anew on each round: the reader leaves an echo in its
    // buffer, and echoed() has cleared the command by the next round.
    while (const auto reply = m_reader.next(channel.awaited(), m_values.nowPattern == KeyTest)) {
        if (std::holds_alternative<ReplyReader::Echo>(*reply))
            echoed();
        else if (std::holds_alternative<ReplyReader::Entered>(*reply))
            entered();
        else if (const auto *reading = std::get_if<ReplyReader::Reading>(&*reply))
            takeReading(float(reading->value));
        else
            keySeen(std::get<KeyRecord>(*reply).key);
    }
}

void SensorPasses::echoed()
{
    channel.forget();
    if (JiaozhunState == Step::Selecting) // readings before this were of the key before
        JiaozhunState = Step::Reading;
    // The tenth stable reading may have come before this echo; then the key is finished here.
    finishKeyIfDue();
}

// Also in the middle of a key, after a command that was sent twice: the board may have dropped its selection.
void SensorPasses::entered()
{
    if (!m_running || JiaozhunState == Step::Start)
        return;
    // In step Entered the waiting command can be the finishing one of the key before, which must
    // still reach the board.
    if (JiaozhunState > Step::Entered)
        channel.forget();
    JiaozhunState = Step::Entered;
    goKeyTime = 0;
    forgetReadings();
}

void SensorPasses::keySeen(int key)
{
    if (isLeaving())
        return;
    // Bit 0 stays unused, so the count reaches 88 only when each key was seen; repeated presses
    // change nothing.
    if (m_green.set(key).count() == KeyCount)
        finishPass();
}

void SensorPasses::takeReading(float value)
{
    if (JiaozhunState != Step::Reading)
        return;
    const bool isEndA = m_values.nowPattern == PassA;
    const int key = m_values.nowKey;
    if (oldData <= 1) {
        // Pass B waits for a key that is really down: with an A value of 35000, readings below
        // 45000 are passed over.
        if (isEndA || value - m_values.ADataArray[key - 1] >= LeastTravel) {
            oldData = value;
            oldDataNum = 0;
            m_holdTime = isEndA ? -1 : HoldSeconds;
        }
    } else if (std::abs(oldData - value) >= LeastJump) {
        channel.forget(); // the key has moved: the board must not take its present place
        forgetReadings();
        m_holdTime = -1;
    } else {
        // Each reading is compared with the one before, so slow drift counts as stable: 45000,
        // 45400, 45800.
        oldData = value;
        if (++oldDataNum == RecordAtReading) {
            // The recording reading counts twice, from 6 to 7, so three more stable ones reach the
            // 10 that finish the key.
            ++oldDataNum;
            (isEndA ? m_values.ADataArray : m_values.BDataArray)[key - 1] = value;
            channel.sendData(isEndA ? "JZ+A" : "JZ+B");
            recorded(key);
        }
        finishKeyIfDue();
    }
}

// Not before the board has echoed that it took the value.
void SensorPasses::finishKeyIfDue()
{
    if (oldDataNum < FinishAtReading || !channel.isIdle())
        return;
    m_green.set(m_values.nowKey);
    channel.sendData(FinishKey);
    // With the count back at 0, a further echo can't finish the next key as well.
    forgetReadings();
    m_holdTime = -1; // it would be read as meant for the next key
    JiaozhunState = Step::Entered;
    if (++m_values.nowKey > KeyCount) {
        finishPass();
        jiaoZunIsOver = true;
    }
}

void SensorPasses::linkLost()
{
    m_reader.clear();
    if (!m_running)
        return;
    // The step number is already one ahead of the command sent. If step 5 has no echo yet, nowKey
    // is 6 and goes back to 5, so that it is sent again.
    if (sendsSensitivity() && channel.awaited().starts_with("JZ+M"))
        --m_values.nowKey;
    else if (JiaozhunState == Step::Entered && channel.awaited() == FinishKey) // the board may not have kept that key
        m_green.reset(--m_values.nowKey);
    channel.forget();
    forgetReadings();
    m_holdTime = -1;
    JiaozhunState = Step::Start;
}

void SensorPasses::update(double dt)
{
    if (m_holdTime >= 0)
        m_holdTime -= dt;
    if (isLeaving())
        return stepLeaving(dt);
    channel.update(dt);
    if (!jiaoZunIsOver) {
        // After a pass no new step starts until the finishing command is echoed, 0.6 seconds have
        // gone by and the leaving command is out.
        stepPass(dt);
    } else if (channel.isIdle() && (jiaoZunIsOverDt += dt) >= SettleSeconds) {
        jiaoZunIsOver = false;
        jiaoZunIsOverDt = 0;
        channel.sendData(LeaveMode);
    }
}

void SensorPasses::stepPass(double dt)
{
    goKeyTime += dt;
    if (!m_running || !channel.isIdle())
        return;
    if (JiaozhunState == Step::Start) {
        JiaozhunState = Step::Entering;
        channel.sendData(EnterMode);
    } else if (sendsSensitivity()) {
        // Needs only the echo of the entering command, not the settling time that a key selection
        // waits for.
        stepSensitivity();
    } else if (JiaozhunState == Step::Entered && goKeyTime >= SettleSeconds) {
        // goKeyTime runs on from the entry, so later keys are selected as soon as the finishing
        // command is echoed.
        JiaozhunState = Step::Selecting;
        channel.sendData("JZ+B" + std::to_string(m_values.nowKey));
    }
}

void SensorPasses::stepSensitivity()
{
    // Steps 1 to 88 send the A ends and 89 to 176 the B ends: step 90 is key 2, end B. A key turns
    // green every second step, so step 90 colours key 45; step 177 closes the pass.
    const int step = m_values.nowKey++;
    if (step > SensitivitySteps) {
        channel.sendData(LeaveMode);
        finishPass();
        // Called after finishPass(), so the listener finds the pass ended and the next one
        // selected.
        return sensitivitySent();
    }
    if (step % 2 == 0)
        m_green.set(step / 2);
    const bool isEndA = step <= KeyCount;
    const int key = isEndA ? step : step - KeyCount;
    channel.sendData("JZ+M" + std::to_string(key) + (isEndA ? "+A" : "+B")
                     + std::to_string(m_values.sensitivity(key, isEndA ? m_values.Al : m_values.Bl)));
}

void SensorPasses::leave()
{
    if (isLeaving())
        return;
    m_leaving = Leaving::FinishingKey;
    m_running = false;
    JiaozhunState = Step::Start;
    forgetReadings();
    channel.sendData(FinishKey);
}

void SensorPasses::stepLeaving(double dt)
{
    // Both commands share the 2.5 seconds. If the first uses them up, the second is still sent,
    // and the next update ends the leaving without its echo.
    const bool moveOn = channel.isIdle() || (retrunTime += dt) >= LeaveSeconds;
    if (m_leaving == Leaving::FinishingKey && moveOn) {
        m_leaving = Leaving::ClosingMode;
        channel.sendData(LeaveMode); // once: it is not sent again
    } else if (m_leaving == Leaving::FinishingKey) {
        channel.update(dt);
    } else if (moveOn) {
        m_leaving = Leaving::Left;
    }
}

}
