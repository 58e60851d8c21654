// How fast frames get from the wire to a subscriber.
#include "Peer.h"
#include "base/Debugger.h"
#include "base/Pool.h"
#include "piano/InstructHandle.h"
#include "piano/PianoGateway.h"
#include "piano/Piano_Acquisition.h"
#include "piano/Piano_Play.h"

#include <benchmark/benchmark.h>

using namespace QK::Piano::Communication::Manager;

namespace {
Bytes stream(int frames)
{
    Bytes bytes;
    for (int i = 0; i < frames; ++i) {
        Bytes frame = Instruct_Bytes(Type::PlayStartOK, Bytes(size_t(i % 3))).InstructData();
        bytes.insert(bytes.end(), frame.begin(), frame.end());
    }
    return bytes;
}

struct Connected {
    Peer peer;
    base::Subscription started = PianoGateway::HandlePianoStarted.subscribe([](const QKPiano &) {});
    explicit Connected(WorkModeEnum mode)
    {
        Debugger::collect(true);
        PianoGateway::ConnectPiano(peer.piano());
        eventually([] { return PianoGateway::workMode == WorkModeEnum::Connected; });
        PianoGateway::PlayMode(mode);
        eventually([&] { return PianoGateway::workMode == mode; });
    }
    ~Connected() { PianoGateway::Shutdown(); }
};
}

static void CutAndDispatch(benchmark::State &state)
{
    Bytes bytes = stream(100000);
    int64_t heard = 0;
    auto handle = Piano_Play::PlayStartOK.subscribe([&] { ++heard; });
    PianoGateway::workMode = WorkModeEnum::AutoPlay;
    for (auto _ : state) {
        FrameCutter cutter;
        for (size_t at = 0; at < bytes.size(); at += 2048)
            cutter.feed(ByteView(bytes).subspan(at, std::min<size_t>(2048, bytes.size() - at)), InstructHandle::Handle);
    }
    PianoGateway::workMode = WorkModeEnum::WaitConnect;
    state.SetItemsProcessed(heard);
}
BENCHMARK(CutAndDispatch)->Unit(benchmark::kMillisecond);

static void FramesOverTheSocket(benchmark::State &state)
{
    std::atomic<int64_t> heard{0};
    auto handle = Piano_Play::PlayStartOK.subscribe([&] { ++heard; });
    Connected link(WorkModeEnum::AutoPlay);
    constexpr int frames = 100000;
    Bytes bytes = stream(frames);
    for (auto _ : state) {
        int64_t all = heard + frames;
        link.peer.send(bytes);
        while (heard < all)
            std::this_thread::yield();
    }
    state.SetItemsProcessed(heard);
}
BENCHMARK(FramesOverTheSocket)->Unit(benchmark::kMillisecond)->UseRealTime();

// From the peer's send to the subscriber's call, with both threads asleep before, as with a pupil's keys.
static void KeyToSubscriber(benchmark::State &state)
{
    using Clock = std::chrono::steady_clock;
    std::atomic<Clock::time_point> arrived{};
    auto handle = Piano_Acquisition::ReciveKeys.subscribe([&](const std::vector<LiveKey> &) { arrived = Clock::now(); });
    Connected link(WorkModeEnum::Acquisition);
    Instruct key = Instruct_LiveKeys(Type::AcquisitionKey, std::array{LiveKey(1, 2, 40, 300)});
    std::vector<double> times;
    for (auto _ : state) {
        sleepMs(2);
        arrived = Clock::time_point{};
        auto sent = Clock::now();
        link.peer.send(key);
        while (arrived.load() == Clock::time_point{})
            std::this_thread::yield();
        times.push_back(std::chrono::duration<double>(arrived.load() - sent).count());
        state.SetIterationTime(times.back());
    }
    std::ranges::sort(times);
    state.counters["median_us"] = times[times.size() / 2] * 1e6;
    state.counters["p99_us"] = times[times.size() * 99 / 100] * 1e6;
}
BENCHMARK(KeyToSubscriber)->Iterations(1000)->UseManualTime()->Unit(benchmark::kMicrosecond);

BENCHMARK_MAIN();
