// How soon a work shows its video, and how near the piano's keys are to their places in it.
#include "PlayerSchool.h"
#include "StallingHost.h"
#include "testing/StepMeter.h"

#include <benchmark/benchmark.h>

namespace {
// Nothing of the work is on the device. The first run also loads libmpv.
void TapToFirstFrame(benchmark::State &state)
{
    PlayerSchool school;
    const auto work = TestWork{.videoSeconds = 10, .videoSize = {1280, 720}}.publish(school);
    school.watch(2000); // the pages' files are read meanwhile
    for (auto _ : state) {
        school.open(school.rowOf(work), true);
        school.waitInRealTime([&] { return !school.video()->frame().isNull(); });
    }
}
BENCHMARK(TapToFirstFrame)->Unit(benchmark::kMillisecond)->Iterations(1)->Repetitions(5)->UseRealTime();

// The counters are the worst distance of a key from its place, in ms, in each stretch. The arguments: by how much the
// piano's answers are late, and the place of the first key.
void KeysInStep(benchmark::State &state)
{
    PlayerSchool school;
    const TestWork piece{.videoSeconds = 40,
                         .videoSize = {1280, 720},
                         .videoOffsetMs = int(state.range(1)),
                         .keys = TestWork::steadyKeys(320, 120)};
    auto work = piece.publish(school);
    StallingHost host(piece.videoFile(school), 0.5);
    work.VideoUrl = host.address();
    auto &piano = school.connectPiano();
    piano.answerLate(int(state.range(0)));
    for (auto _ : state) {
        school.open(SquareItems::ofOwnWork(work, SeverLoad::PianoUser));
        StepMeter meter(piano, school.video());
        auto note = [&](const char *stretch) {
            double worstMs = 0;
            for (const auto &key : meter.take())
                worstMs = std::max(worstMs, std::abs(key.lateMs));
            state.counters[stretch] = worstMs;
        };
        auto measure = [&](const char *stretch) {
            school.waitInRealTime([&] { return meter.count() >= 25; });
            note(stretch);
        };
        measure("1 start");
        school.playback()->pause();
        school.watch(500);
        school.playback()->OnPlayOrPause();
        measure("2 pause");
        school.playback()->SetVideoTimeValueChange(1.01);
        measure("3 back");
        school.playback()->SetVideoTimeValueChange(14.02);
        measure("4 forward");
        school.waitInRealTime([&] { return school.video()->isStalled(); });
        school.watch(1000);
        note("5 into stall");
        host.releaseAll();
        measure("6 after stall");
    }
}
BENCHMARK(KeysInStep)->Unit(benchmark::kSecond)->Iterations(1)->Args({0, 0})->Args({0, 480})->Args({30, 480})->UseRealTime();
}
