// A take of 30 minutes and 20,000 keys: its frames in software drawing, and how long it takes to open and to save.
#include "testing/FrameTimes.h"
#include "works/editor/tests/Studio.h"

constexpr int LongTakeKeys = 20000;

static void scrollAndZoom(benchmark::State &state)
{
    Studio studio({.screen = {int(state.range(0)), int(state.range(1))}});
    studio.connectPiano();
    if (!studio.enter(studio.writeDraft(Studio::etude(LongTakeKeys))))
        return state.SkipWithError("the editor did not open");
    EditTools &tools = *studio.editor().tools();
    tools.ToolClick(EditTools::Select);
    FrameTimes times;
    for (auto _ : state)
        for (int frame = 0; frame < 1200; ++frame) {
            if (frame % 100 == 0)
                tools.sMove(frame * 1.5);
            tools.drag(-0.1);
            if (frame >= 600)
                tools.wheel(frame % 25 != 0, {300, 100});
            times.frame(studio);
        }
    times.report(state);
}
BENCHMARK(scrollAndZoom)->Args({1242, 2688})->Args({1600, 2560})->Iterations(1)->Unit(benchmark::kSecond);

/// Opening: from the file to the roll. Saving: from the button until the file is on the disk.
static void openAndSave(benchmark::State &state)
{
    Studio studio;
    studio.connectPiano();
    const qint64 id = studio.writeDraft(Studio::etude(LongTakeKeys)).Id;
    for (auto _ : state) {
        QElapsedTimer wall;
        wall.start();
        const auto draft = studio.drafts().read(id).value();
        game5_Play::Roll().DataRestore(Drafts::keysOf(draft).value());
        state.counters["open_ms"] = double(wall.elapsed());

        studio.enter(draft);
        wall.start();
        studio.editor().retrunClick(true);
        state.counters["save_on_main_thread_ms"] = double(wall.elapsed());
        studio.waitFor([&] { return studio.editor().leaving() == game5Uimanger::Gone; }, 0);
        state.counters["save_ms"] = double(wall.elapsed());
        studio.isHome();
    }
}
BENCHMARK(openAndSave)->Iterations(1)->Unit(benchmark::kSecond);

/// From the button until the piano sounds the take's last minute, which lies beyond what its store holds at once.
static void playNearTheEnd(benchmark::State &state)
{
    Studio studio;
    auto &piano = studio.connectPiano();
    studio.enter(studio.writeDraft(Studio::etude(LongTakeKeys)));
    studio.editor().tools()->sMove(29 * 60);
    std::atomic<bool> sounds = false;
    const auto listening = piano.Plays.subscribe([&](const auto &key) { sounds = key.time >= 29 * 60000; });
    for (auto _ : state) {
        studio.editor().PlayCilck(true);
        if (!studio.waitInRealTime([&] { return sounds.load(); }))
            state.SkipWithError("the piano stays silent");
    }
}
BENCHMARK(playNearTheEnd)->Iterations(1)->Unit(benchmark::kSecond);

/// The editor's frames while the camera is recorded and a key comes every 90 ms.
static void takeWithVideo(benchmark::State &state)
{
    Studio studio;
    auto &piano = studio.connectPiano();
    if (!studio.enter() || !studio.tap("带视频录制") || !studio.startTake())
        return state.SkipWithError("the take did not start");
    for (const auto &key : Studio::etude(120)) {
        piano.pressAt(key.Time, key.KeyId(), key.Dynamics);
        piano.pressAt(key.Time + key.Length, key.KeyId(), 0);
    }
    FrameTimes times;
    for (auto _ : state) {
        auto due = std::chrono::steady_clock::now();
        for (int frame = 0; frame < 600; ++frame) {
            times.frame(studio);
            std::this_thread::sleep_until(due += std::chrono::microseconds(16667));
        }
    }
    times.report(state);
    studio.shot("editor-take");
}
BENCHMARK(takeWithVideo)->Iterations(1)->Unit(benchmark::kSecond);
