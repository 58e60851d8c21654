// A list of 5,000 rows is to open like one of 50: from Init to the end of the frame that shows the rows.
#include "engine/Pages.h"
#include "lists/SampleLists.h"
#include "testing/School.h"

#include <benchmark/benchmark.h>

static void OpenList(benchmark::State &state)
{
    School school;
    Pages::get().open("SampleLists");
    school.settle();
    PagedList<SampleLists::Sample> list(school.script<SampleLists>(), {.firstWindow = ListSource::All});
    QQuickItem *view = school.find("第 1 首练习曲");
    while (!view->property("source").isValid())
        view = view->parentItem();
    const auto rows = SampleLists::samples(0, int(state.range()));
    for (auto _ : state) {
        state.PauseTiming();
        view->setProperty("source", QVariant::fromValue<ListSource *>(nullptr)); // no delegates are left to reuse
        list.Init({});
        school.frame();
        state.ResumeTiming();
        list.Init(rows);
        view->setProperty("source", QVariant::fromValue<ListSource *>(&list));
        school.frame();
    }
    if (!school.sees("第 1 首练习曲"))
        state.SkipWithError("the rows are not shown");
}
BENCHMARK(OpenList)->Arg(50)->Arg(5000)->Iterations(60)->Unit(benchmark::kMillisecond);
