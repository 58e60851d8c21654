// What pages cost: the home scene with few and with many of them registered, and the opening of each real one.
#include "engine/Application.h"
#include "engine/Pages.h"
#include "engine/Scenes.h"
#include "shell/SceneSwitch.h"
#include "testing/School.h"

#include <benchmark/benchmark.h>

static School *school;

// Names can't be taken back, so the sizes must come in rising order.
static void HomeSceneWithMorePages(benchmark::State &state)
{
    for (int number = 0; number < state.range(0); ++number)
        Pages::define("more" + QString::number(number), "Shell/ComingTraining");
    state.counters["pages"] = double(Pages::defined().size());
    for (auto _ : state) {
        Scenes::get().unload(SceneSwitch::MainScene);
        Scenes::get().load(SceneSwitch::MainScene);
        while (Pages::get().tab().isEmpty())
            school->frame();
    }
}

// From the call to the end of the first frame that shows it.
static void OpenPage(benchmark::State &state, const QString &name)
{
    auto &pages = Pages::get();
    for (auto _ : state) {
        pages.open(name);
        school->frame();
        state.PauseTiming();
        school->settle();
        if (pages.tab() == name)
            pages.open("SquarePage");
        else
            pages.close(name);
        school->run(0.3);
        state.ResumeTiming();
    }
}

int main(int argc, char **argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    Application application(argc, argv);
    benchmark::Initialize(&argc, argv);
    School theSchool;
    school = &theSchool;
    school->waitInRealTime([] { return false; }, 2000); // the pages' files are read meanwhile
    for (auto &name : Pages::defined())
        benchmark::RegisterBenchmark(qUtf8Printable("Open/" + name), OpenPage, name)
            ->Unit(benchmark::kMillisecond)
            ->Iterations(3);
    benchmark::RegisterBenchmark("HomeSceneWithMorePages", HomeSceneWithMorePages)
        ->Arg(0)
        ->Arg(70)
        ->Unit(benchmark::kMillisecond)
        ->Iterations(20);
    benchmark::RunSpecifiedBenchmarks();
}
