// How long after a key is seen in the teacher's picture it sounds on the pupil's piano.
#include "live/tests/ClassSteps.h"
#include "live/views/VideoService.h"
#include "testing/LiveState.h"
#include "testing/Seat.h"

#include <benchmark/benchmark.h>

// A timeline comes with the frame that it rode on, and so tells when the picture of that moment is shown. That frame is up
// to one frame time younger than its timeline, which the figures leave out.
static void keyInPictureToKeyOnPiano(benchmark::State &state)
{
    School pupil({.messaging = true});
    Seat teacher(pupil, "13800000001");
    teacher.connectPiano();
    auto &piano = pupil.connectPiano();
    if (!steps::openClass(teacher) || !pupil.waitInRealTime([&] { return teacher.liveState().startsWith("piano 1"); })
        || !steps::joinClass(pupil) || !pupil.waitInRealTime([&] { return liveState(pupil) == "piano 1, pictures 1"; }))
        return state.SkipWithError("the class did not start");

    QElapsedTimer clock;
    clock.start();
    std::mutex lock;
    std::optional<qint64> zeroShownMs; // when the picture of the timeline's zero would have been shown
    std::vector<double> behindPictureMs, behindHandMs;
    QHash<int, qint64> struckMs;
    QObject context;
    QObject::connect(&VideoService::get(), &rtc::Cloud::seiReceived, &context, [&](const QString &, const QByteArray &timeline) {
        std::lock_guard guard(lock);
        zeroShownMs = clock.elapsed() - timeline.toLongLong();
    });
    const auto plays = piano.Plays.subscribe([&](const peers::PianoPeer::Play &play) {
        std::lock_guard guard(lock);
        if (play.force == 0 || !zeroShownMs)
            return;
        behindPictureMs.push_back(double(clock.elapsed() - (*zeroShownMs + play.time)));
        behindHandMs.push_back(double(clock.elapsed() - struckMs[play.key]));
    });
    auto rest = [&](int ms) { pupil.waitInRealTime([] { return false; }, ms); };

    pupil.waitInRealTime([&] { return zeroShownMs.has_value(); });
    int struck = 0;
    for (auto _ : state) {
        const int key = 1 + struck++ % 88;
        {
            std::lock_guard guard(lock);
            struckMs[key] = clock.elapsed();
        }
        teacher.press(key, 200);
        rest(120);
        teacher.press(key, 0);
        rest(120);
    }
    rest(1500);

    std::lock_guard guard(lock);
    if (behindPictureMs.empty())
        return state.SkipWithError("no key sounded");
    std::ranges::sort(behindPictureMs);
    std::ranges::sort(behindHandMs);
    auto at = [](const std::vector<double> &sorted, double share) { return sorted[size_t(share * double(sorted.size() - 1))]; };
    state.counters = {{"keys", double(behindPictureMs.size())}, {"p5_ms", at(behindPictureMs, 0.05)},
                      {"median_ms", at(behindPictureMs, 0.5)},  {"p95_ms", at(behindPictureMs, 0.95)},
                      {"worst_ms", behindPictureMs.back()},     {"hand_to_piano_ms", at(behindHandMs, 0.5)}};
}
BENCHMARK(keyInPictureToKeyOnPiano)->Iterations(200)->Unit(benchmark::kMillisecond);
