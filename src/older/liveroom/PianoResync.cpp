/*
 * Leads the piano through the states Clear, Start and SetTime to InStep. step repeats the command
 * of the present state, and takeAnswer moves on when the fitting answer comes. Once in step, a
 * sender asks its piano for the time and spreads it, while a receiver corrects its clock from
 * those messages and sets its piano again when needed. Both use the one shared clock, which step
 * moves on every frame, even when idle.
 */
#include "older/liveroom/PianoResync.h"

#include "older/link/LineFields.h"
#include "older/link/OlderPianoLink.h"
#include "older/liveroom/KeyRelay.h"
#include "webapi/ToolImage.h"
#include "webapi/YCTool.h"

#include <cmath>

namespace {
constexpr double ClockPeriodMs = 1'000'000;
constexpr float FirstWait = 0.6f; // the first command of a state comes soon after it is entered
double &BeiJingTime = ToolBox::YCTool::BeiJingTime;

// fmod keeps the sign, so a negative result is lifted by one period: 50 moved by -200 becomes
// 999,850.
void moveClock(double byMs)
{
    const double ms = std::fmod(BeiJingTime + byMs, ClockPeriodMs);
    BeiJingTime = ms < 0 ? ms + ClockPeriodMs : ms;
}
}

// When one time is in the last 100,000 ms and the other in the first, the smaller one has already
// started over and is lifted by a period. A time of 50 at a clock of 999,950 is thus 100 ahead,
// not 999,900 behind.
double clockLeadMs(double timeMs, double clockMs)
{
    constexpr double Early = 100'000, Late = 900'000;
    if (timeMs >= Late && clockMs <= Early)
        clockMs += ClockPeriodMs;
    else if (clockMs >= Late && timeMs <= Early)
        timeMs += ClockPeriodMs;
    return timeMs - clockMs;
}

void PianoResync::begin(bool sends)
{
    // A sender's clock counts as good from the start; a receiver has to wait for takeClock.
    isCanSendPianoMessg = iscanJiaozhun = sends;
    PianoDataIndex = fangdouNum = 0;
    fangdouSum = 0;
    oldXuhao = NoLine;
    isSendTimeMessgeTime = 1; // the others get the clock as soon as this piano is in step
    enter(Clear);
}

void PianoResync::leave()
{
    zhiBoRestoreState = Idle;
    isCanSendPianoMessg = false;
    PianoDataIndex = 0;
}

void PianoResync::enter(State state)
{
    zhiBoRestoreState = state;
    // The wait counts towards the period of the state, so Clear sends after 0.2 s, Start on the
    // next frame and SetTime after 0.4 s.
    zhiBoRestoreStateTime = FirstWait;
}

void PianoResync::finish()
{
    // Time answers also come while in step, and these must not enter the state again.
    if (zhiBoRestoreState != SetTime)
        return;
    enter(InStep);
    logLine("关闭提示框：钢琴正在切换到远程模式");
}

void PianoResync::step(double dt)
{
    auto &piano = OlderPianoLink::loaclGame();
    const auto isDue = [&](float period, bool isPossible = true) {
        zhiBoRestoreStateTime += float(dt);
        // The time keeps adding up while the command is not possible, so it goes out as soon as it
        // is.
        if (zhiBoRestoreStateTime < period || !isPossible)
            return false;
        zhiBoRestoreStateTime = 0;
        return true;
    };
    moveClock(dt * 1000);
    if (againCalibrationTime <= 10)
        againCalibrationTime += float(dt);

    // Nothing is emptied, and the wait does not run, until CjONOFFIsSameWithYJ is set, as the
    // answer CJOK does.
    if (zhiBoRestoreState == Clear && piano.CjONOFFIsSameWithYJ && isDue(0.8f)) {
        piano.SendBytes(KeyRelay::clearFrame());
        PianoDataIndex = 0;
        logLine("TCP指令1");
    } else if (zhiBoRestoreState == Start && isDue(0.3f)) {
        piano.sendString("PRSTART");
        logLine("TCP指令2");
    } else if (zhiBoRestoreState == SetTime && isDue(1, isCanSendPianoMessg || iscanJiaozhun)) {
        // The sender's piano gives the time and is asked for it; a receiver's piano is told the
        // time.
        if (isCanSendPianoMessg)
            piano.sendString("ASKTIM");
        else
            sendXGTIM(int(BeiJingTime));
        logLine("TCP指令3");
    } else if (zhiBoRestoreState == InStep) {
        isCanSendPianoMessg ? spreadClock(float(dt)) : followClock(float(dt));
    }
}

// A receiver's piano is set anew when its clock has moved, but not while keys come.
void PianoResync::followClock(float dt)
{
    if (!iscanJiaozhun)
        return;
    NowIsNeedJiaozhun += dt;
    nulltime += dt;
    if (nulltime < 2)
        return;
    // misTakeTime stays until the piano answers XGTIMOKXY, so the command is repeated every half
    // second until then, as long as no key comes.
    misTakeTime += std::exchange(localMistakeTime, 0);
    if (misTakeTime == 0 || NowIsNeedJiaozhun < 0.5f)
        return;
    sendXGTIM(int(BeiJingTime));
    logLine("开始直播中途校准");
    NowIsNeedJiaozhun = 0;
}

void PianoResync::spreadClock(float dt)
{
    BallTime += dt;
    if (BallTime >= 8) {
        BallTime = 0;
        OlderPianoLink::loaclGame().sendString("ASKTIM");
    }
    isSendTimeMessgeTime += dt;
    if (isSendTimeMessgeTime >= 0.3f) {
        isSendTimeMessgeTime = 0;
        // The shortest form that still reads back as the same number.
        sendMeesge(QString::number(BeiJingTime, 'f', QLocale::FloatingPointShortest));
    }
}

void PianoResync::sendXGTIM(int num)
{
    logLine("下面开始校准", num);
    // Keeps the number within the six digits of the command.
    num %= int(ClockPeriodMs);
    logLine("下面实际校准", num, "实际本地", int(BeiJingTime));
    OlderPianoLink::loaclGame().SendBytesfrist("XGTIM=" + ToolBox::ToolImage::intToSring_fixedlength(num, 6).toLatin1()
                                               + "XY\r\n");
}

// Answers to Clear and Start count only in their own state, so a late repeat cannot throw the
// sequence back.
void PianoResync::takeAnswer(const QByteArray &line)
{
    if (line.startsWith("CJOK")) {
        OlderPianoLink::loaclGame().CjONOFFIsSameWithYJ = true;
    } else if (line.startsWith("Cler is OK") && zhiBoRestoreState == Clear) {
        enter(Start);
    } else if (line.startsWith("PROK") && zhiBoRestoreState == Start) {
        enter(SetTime);
    } else if (line.startsWith("XGTIMOKXY")) {
        finish();
        misTakeTime = localMistakeTime = 0;
        logLine("远程钢琴下面时间轴已经校准", line);
    } else if (line.startsWith("ASKTIM=")) {
        const auto time = fieldOf(line, 7, 6);
        if (!time)
            return;
        BeiJingTime = *time;
        finish();
        // The piano's timeline is started anew after ten minutes, in a pause of the playing.
        if (zhiBoRestoreState == InStep && *time >= 600'000 && againCalibrationTime >= 5)
            enter(Clear);
    } else if (line.startsWith("LJTIME=")) {
        const auto below = fieldOf(line, 7, 6), above = fieldOf(line, 17, 6);
        if (!below || !above)
            return;
        finish();
        logLine("联机时间轴：下面：", *below, "上面：", *above);
        const int ahead = *above - *below;
        // Above 5,000 and below 4,950 give 50, which is too little lead, and the piano is started
        // anew. A value such as -999,850 only means that one of the two has started over, and is
        // left alone.
        if (zhiBoRestoreState == InStep && ahead > -50'000 && ahead <= 100)
            enter(Clear);
    }
}

// The first ten messages set the clock, whatever they say. After that only ten in a row that are far off move it.
void PianoResync::takeClock(const QByteArray &message)
{
    bool isNumber = false;
    const double sent = message.toDouble(&isNumber);
    if (isCanSendPianoMessg || !isNumber || !(sent >= 0 && sent < ClockPeriodMs))
        return;
    logLine(BeiJingTime, message);
    const double lead = clockLeadMs(sent, BeiJingTime);
    const bool isFarOff = std::abs(lead) >= 70;
    if (isFarOff || !iscanJiaozhun) {
        fangdouSum += lead;
        if (++fangdouNum < 10)
            return;
        // Ten messages that are 100 ms ahead add up to 1,000, and the clock moves on by their mean
        // of 100.
        const double mean = fangdouSum / fangdouNum;
        moveClock(mean);
        if (isFarOff)
            localMistakeTime += mean;
        iscanJiaozhun = true;
    }
    // One message that is close enough ends the row, so single late messages do not add up over
    // time.
    fangdouSum = fangdouNum = 0;
}
