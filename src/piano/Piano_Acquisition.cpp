#include "piano/Piano_Acquisition.h"

#include "base/Debugger.h"
#include "piano/PianoGateway.h"
#include "piano/RetransmissionGateway.h"
#include "piano/Timeline.h"

#include <deque>
#include <mutex>

namespace QK::Piano::Communication::Manager {

using namespace Models;

namespace {
struct State {
    std::mutex lock;
    Timeline timeline;
    std::vector<std::optional<LiveKey>> liveKeys{PianoGateway::CACHESIZE};
    std::deque<LiveKey> pressKeys;

    void dropKeys()
    {
        std::ranges::fill(liveKeys, std::nullopt);
        pressKeys.clear();
    }
};

State &state()
{
    static State *s = new State; // threads may outlive static data
    return *s;
}

void keysArrived(const Instruct &instruct)
{
    std::vector<LiveKey> keys;
    if (!Instruct_LiveKeys::read(instruct, keys) || keys.empty())
        return;
    RetransmissionGateway::SendLiveKey(instruct);
    Piano_Acquisition::ReciveKeys.raise(keys);
    auto &s = state();
    for (auto &key : keys) {
        Debugger::needLog("采集按键，编号：" + std::to_string(key.Id) + "，时间：" + std::to_string(key.Time) + "，按键号："
                          + std::to_string(key.KeyId()) + "，力度：" + std::to_string(key.Dynamics));
        std::lock_guard guard(s.lock);
        s.liveKeys[key.Id % s.liveKeys.size()] = key;
        s.pressKeys.push_back(key);
        if (s.pressKeys.size() > PianoGateway::CACHESIZE)
            s.pressKeys.pop_front();
    }
}
}

void Piano_Acquisition::Init()
{
    {
        std::lock_guard guard(state().lock);
        state().dropKeys();
        state().timeline.set(0);
    }
    PianoGateway::PlayMode(WorkModeEnum::Acquisition);
}

void Piano_Acquisition::Start()
{
    {
        std::lock_guard guard(state().lock);
        state().timeline.forget();
    }
    PianoGateway::SendOK(ConInstructEnum::AcquisitionStart);
}

void Piano_Acquisition::Stop() { PianoGateway::SendOK(ConInstructEnum::AcquisitionStop); }

void Piano_Acquisition::Clear()
{
    {
        std::lock_guard guard(state().lock);
        state().dropKeys();
    }
    PianoGateway::SendOK(ConInstructEnum::AcquisitionClear);
}

void Piano_Acquisition::AlignTime() { PianoGateway::SendOK(ConInstructEnum::AcquisitionAlignTime); }

void Piano_Acquisition::QuitAcquisition()
{
    PianoGateway::LeaveModeLater([] {
        std::lock_guard guard(state().lock);
        state().dropKeys();
    });
}

uint32_t Piano_Acquisition::TimeLine()
{
    std::lock_guard guard(state().lock);
    return state().timeline.now();
}

std::vector<std::optional<LiveKey>> Piano_Acquisition::LiveKeys()
{
    std::lock_guard guard(state().lock);
    return state().liveKeys;
}

std::vector<LiveKey> Piano_Acquisition::PressKeys()
{
    std::lock_guard guard(state().lock);
    return {state().pressKeys.begin(), state().pressKeys.end()};
}

bool Piano_Acquisition::ServerIsConected() { return RetransmissionGateway::IsConnected(); }

void Piano_Acquisition::Handle(const Instruct &instruct)
{
    switch (instruct.InstructType()) {
    case ConInstructEnum::AcquisitionKey: return keysArrived(instruct);
    case ConInstructEnum::AcquisitionAlignTimeOK: {
        std::vector<uint32_t> times;
        if (!Instruct_Times::read(instruct, times) || times.empty())
            return;
        {
            std::lock_guard guard(state().lock);
            state().timeline.set(times[0]);
        }
        return AcquisitionAlignTimeOK.raise(times[0]);
    }
    case ConInstructEnum::AcquisitionStartOK: return AcquisitionStartOK.raise();
    case ConInstructEnum::AcquisitionClearOK: return AcquisitionClearOK.raise();
    case ConInstructEnum::AcquisitionStopOK: return AcquisitionStopOK.raise();
    default: return;
    }
}

}
