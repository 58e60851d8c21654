// The frames of a whole run on a phone's screen in software drawing, and how far auto-play drifts in the longest song.
#include "peers/music/Songs.h"
#include "practice/score/ScoreReader.h"
#include "practice/staff/tests/Drift.h"

#include <benchmark/benchmark.h>

#include <ctime>

static std::string songWithMost(double (*measure)(const score::Score &))
{
    std::pair<double, std::string> most;
    for (const auto &record : music::records()) {
        const std::string xml = music::engrave(*music::pieceOf(record.SID)).toStdString();
        most = std::max(most, {measure(score::readScore(xml).score), xml});
    }
    return most.second;
}

static double threadCpuMs()
{
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

// Frames are timed by the main thread's CPU time, which a busy machine leaves almost alone.
static void FramesOfARun(benchmark::State &state)
{
    const std::string xml = songWithMost([](const score::Score &score) { return double(score.notes.size()); });
    for (auto _ : state) {
        MusicStand stand({1242, 2688});
        stand.connectPiano();
        stand.open(int(state.range(0)), xml);
        stand.settle();

        std::vector<double> framesMs;
        double lastMs = threadCpuMs(), worstRowChangeMs = 0;
        int rowChanged = 0;
        QObject watcher;
        QObject::connect(stand.ui().rows(), &game4Run::rowsChanged, &watcher, [&] { rowChanged = 2; });
        QObject::connect(&FrameClock::get(), &FrameClock::frame, &watcher, [&] {
            const double nowMs = threadCpuMs();
            framesMs.push_back(nowMs - std::exchange(lastMs, nowMs));
            if (rowChanged-- > 0)
                worstRowChangeMs = std::max(worstRowChangeMs, framesMs.back());
        });
        if (state.range(0) == SingDetails::Automatic)
            stand.ui().stopClick();
        stand.play(flawless(stand.chart(), Game4Configure::oldSetProperty.bpm), stand.ui().countdown(), 1.0 / 60);
        stand.waitFor([&] { return stand.ui().phase() == UIManger::Over; });
        stand.run(1.5);

        std::ranges::sort(framesMs);
        state.counters["median_ms"] = framesMs[framesMs.size() / 2];
        state.counters["p99_ms"] = framesMs[framesMs.size() * 99 / 100];
        state.counters["worst_ms"] = framesMs.back();
        state.counters["worst_row_change_ms"] = worstRowChangeMs;
        state.counters["grade"] = stand.ui().result()->total();
    }
}
BENCHMARK(FramesOfARun)->DenseRange(0, 2)->Iterations(1)->Unit(benchmark::kSecond);

// Takes as long as the song.
static void DriftAtTheEndOfTheLongestSong(benchmark::State &state)
{
    const std::string xml = songWithMost([](const score::Score &score) { return score.durationMs(score.bpm.value_or(70)); });
    for (auto _ : state) {
        MusicStand stand;
        Listener listener(stand.connectPiano());
        stand.open(SingDetails::Automatic, xml);
        stand.ui().ZDbuttomClick(true);
        stand.ui().stopClick();
        const double endTime = stand.chart().endTime();
        while (stand.time() < endTime - 12 && !stand.ui().isStop())
            stand.waitInRealTime([&] { return stand.time() >= endTime - 12; });
        state.counters["drift_ms"] = driftMsUntil(stand, listener, endTime);
    }
}
BENCHMARK(DriftAtTheEndOfTheLongestSong)->Iterations(1)->Unit(benchmark::kSecond);
