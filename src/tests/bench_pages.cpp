// What pages cost: the home scene with few and with many of them registered, and the opening of each real one.
#include "engine/Pages.h"
#include "engine/Scenes.h"
#include "shell/SceneSwitch.h"
#include "testing/School.h"

#include <benchmark/benchmark.h>

// For each page, in milliseconds: from the call to the end of the first frame that shows it.
static void OpenPages(benchmark::State &state)
{
    School school;
    school.waitInRealTime([] { return false; }, 2000); // the pages' files are read meanwhile
    auto &pages = Pages::get();
    for (auto _ : state)
        for (const QString &name : Pages::defined()) {
            QElapsedTimer since;
            since.start();
            pages.open(name);
            school.frame();
            state.counters[name.toStdString()] += double(since.nsecsElapsed()) / 1e6 / double(state.max_iterations);
            school.settle();
            if (pages.tab() == name)
                pages.open("SquarePage");
            else
                pages.close(name);
            school.run(0.3);
        }
}
BENCHMARK(OpenPages)->Unit(benchmark::kSecond)->Iterations(3);

// Names can't be taken back, so the sizes must come in rising order.
static void HomeSceneWithMorePages(benchmark::State &state)
{
    School school;
    for (int number = 0; number < state.range(0); ++number)
        Pages::define("more" + QString::number(number), "Teaching/RoomSummaryPage");
    state.counters["pages"] = double(Pages::defined().size());
    for (auto _ : state) {
        Scenes::get().unload(SceneSwitch::MainScene);
        Scenes::get().load(SceneSwitch::MainScene);
        while (Pages::get().tab().isEmpty())
            school.frame();
    }
}
BENCHMARK(HomeSceneWithMorePages)->Arg(0)->Arg(70)->Unit(benchmark::kMillisecond)->Iterations(20);
