#include "piano/Piano_Live.h"

#include "piano/PianoGateway.h"
#include "piano/RetransmissionGateway.h"
#include "piano/Timeline.h"

#include <mutex>

namespace QK::Piano::Communication::Manager {

using namespace Models;

namespace {
constexpr uint32_t Ahead = 500; // ms that the piano may be ahead of its source; behind it may not be at all
constexpr int MissesAllowed = 2;

std::mutex lock;
Timeline line;
int timeout = 0; // misses in a row
bool runsWithSource = false;

void set(uint32_t ms, bool isSources = true)
{
    std::lock_guard guard(lock);
    line.set(ms);
    timeout = 0;
    runsWithSource = isSources;
}

void sendTime(ConInstructEnum type, uint32_t time) { PianoGateway::SendTimes(type, std::array{time}); }
}

void Piano_Live::Init()
{
    set(0, false);
    PianoGateway::PlayMode(WorkModeEnum::LivePlay);
}

void Piano_Live::Start(uint32_t timeline)
{
    set(timeline);
    sendTime(ConInstructEnum::LiveStart, timeline);
}

void Piano_Live::AlignTime(uint32_t timeline, bool align)
{
    if (!align) {
        std::lock_guard guard(lock);
        timeout = line.now() - timeline > Ahead ? timeout + 1 : 0; // unsigned: behind is far ahead
        if (timeout <= MissesAllowed)
            return;
    }
    set(timeline);
    sendTime(ConInstructEnum::LiveAlignTime, timeline);
}

void Piano_Live::Clear()
{
    set(0, false);
    PianoGateway::SendOK(ConInstructEnum::LiveKeyClear);
}

void Piano_Live::Stop()
{
    {
        std::lock_guard guard(lock);
        line.forget();
        runsWithSource = false;
        timeout = 0;
    }
    PianoGateway::SendOK(ConInstructEnum::LiveStop);
}

void Piano_Live::QuitLive() { PianoGateway::LeaveModeLater(); }

uint32_t Piano_Live::TimeLine()
{
    std::lock_guard guard(lock);
    return line.now();
}

bool Piano_Live::isLate(const LiveKey &key)
{
    std::lock_guard guard(lock);
    const int32_t leadMs = int32_t((key.Time - line.now()) << 8) >> 8; // 24 bits travel
    return runsWithSource && leadMs < -1000;
}

bool Piano_Live::ServerIsConected() { return RetransmissionGateway::IsConnected(); }

void Piano_Live::Handle(const Instruct &instruct)
{
    auto raiseIds = [&](auto &event) {
        std::vector<uint16_t> ids;
        if (Instruct_Ids::read(instruct, ids) && !ids.empty())
            event.raise(ids);
    };
    switch (instruct.InstructType()) {
    case ConInstructEnum::LiveKeySaveOK: return raiseIds(LiveKeySaveOK);
    case ConInstructEnum::LiveKeyExecOK: return raiseIds(LiveKeyExecOK);
    case ConInstructEnum::LiveReissue: return raiseIds(LiveReissue);
    case ConInstructEnum::LiveKeyClearOK: return LiveKeyClearOK.raise();
    case ConInstructEnum::LiveAlignTimeOK: return LiveAlignTimeOK.raise();
    case ConInstructEnum::LiveStartOK: return LiveStartOK.raise();
    case ConInstructEnum::LiveStopOK: return LiveStopOK.raise();
    default: return;
    }
}

}
