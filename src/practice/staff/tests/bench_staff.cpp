// The frames of a whole run on a phone's screen in software drawing, and how far auto-play drifts in the longest song.
#include "peers/music/Songs.h"
#include "practice/score/ScoreReader.h"
#include "practice/staff/tests/Drift.h"
#include "testing/FrameTimes.h"

static std::string songWithMost(double (*measure)(const score::Score &))
{
    std::pair<double, std::string> most;
    for (const auto &record : music::records()) {
        const std::string xml = music::engrave(*music::pieceOf(record.SID)).toStdString();
        most = std::max(most, {measure(score::readScore(xml).score), xml});
    }
    return most.second;
}

static void FramesOfARun(benchmark::State &state)
{
    const std::string xml = songWithMost([](const score::Score &score) { return double(score.notes.size()); });
    for (auto _ : state) {
        MusicStand stand({1242, 2688});
        stand.connectPiano();
        stand.open(int(state.range(0)), xml);
        stand.settle();

        FrameTimes times;
        if (state.range(0) == SingDetails::Automatic)
            stand.ui().stopClick();
        stand.playBetween([&] { times.frame(stand); }, flawless(stand.chart(), Game4Configure::oldSetProperty.bpm),
                          stand.ui().countdown());
        for (int frame = 0; frame < 180; ++frame) // the result panel
            times.frame(stand);

        times.report(state);
        state.counters["grade"] = stand.ui().result()->total();
    }
}
BENCHMARK(FramesOfARun)->DenseRange(0, 2)->Iterations(1)->Unit(benchmark::kSecond);

// From the stroke on the stand-in piano, over the link, to the end of the first frame after it.
static void KeyToFrame(benchmark::State &state)
{
    for (auto _ : state) {
        MusicStand stand({1242, 2688});
        stand.connectPiano();
        stand.open(SingDetails::Free, etudeXml(20));
        stand.settle();

        std::vector<double> waitsMs;
        int undrawn = 0;
        for (size_t note = 0; note < stand.chart().notes().size(); ++note) {
            const int key = stand.chart().notes()[note].key;
            QElapsedTimer wall;
            wall.start();
            stand.strike(key, 200);
            stand.frame();
            waitsMs.push_back(double(wall.nsecsElapsed()) / 1e6);
            undrawn += stand.performance().markOf(int(note)) != Performance::Mark::Right;
            stand.strike(key, 0);
            stand.frame();
        }
        std::ranges::sort(waitsMs);
        state.counters["median_ms"] = waitsMs[waitsMs.size() / 2];
        state.counters["longest_ms"] = waitsMs.back();
        state.counters["keys"] = double(waitsMs.size());
        state.counters["not_in_next_frame"] = undrawn;
    }
}
BENCHMARK(KeyToFrame)->Iterations(1)->Unit(benchmark::kSecond);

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
