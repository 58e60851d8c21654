// My creations with many works: from the opening to the first tiles, and the frames of a scroll. The first opening
// after a start reads the cache; later ones have the list in memory.
#include "account/SeverLoad.h"
#include "engine/Pages.h"
#include "testing/FrameTimes.h"
#include "testing/School.h"
#include "works/creations/LoadContent.h"
#include "works/creations/WorksCache.h"

static void OpenAndScrollWorks(benchmark::State &state)
{
    School school;
    school.server().misbehave(server::WebServer::Trouble::Silent, 0, "MyList");
    WorksCache::Works works(state.range());
    for (int i = 0; i < works.size(); ++i) {
        works[i].Id = i + 1;
        works[i].HeadLine = QString("作品 %1").arg(i);
        works[i].CreateTime = QDateTime::currentDateTime();
    }
    WorksCache(SeverLoad::LocalAllPaths).write(works);
    Pages::get().open("CreationCetren"); // so that its QML is loaded
    school.waitInRealTime([&] { return school.sees("作品 0"); });
    for (auto _ : state) {
        state.PauseTiming();
        Pages::get().close("CreationCetren");
        school.run(0.5);
        if (state.range(1))
            LoadContent::CreatAllData->clear();
        state.ResumeTiming();
        Pages::get().open("CreationCetren");
        school.waitInRealTime([&] { return school.sees("作品 0"); });
    }
    school.run(0.5);
    QQuickItem *view = school.find("作品 0");
    while (!view->property("source").isValid())
        view = view->parentItem();
    FrameTimes times;
    for (int frame = 0; frame < 300; ++frame) {
        view->setProperty("contentY", frame * 60);
        times.frame(school);
    }
    times.report(state);
}
BENCHMARK(OpenAndScrollWorks)
    ->ArgNames({"works", "first"})
    ->ArgsProduct({{250, 5000}, {0, 1}})
    ->Iterations(5)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();
