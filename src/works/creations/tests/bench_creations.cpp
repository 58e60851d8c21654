// My creations with many works: from the opening to the first tiles, from the cache, and the frames of a scroll.
#include "account/SeverLoad.h"
#include "engine/Pages.h"
#include "testing/FrameTimes.h"
#include "testing/School.h"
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
    school.settle();
    for (auto _ : state) {
        state.PauseTiming();
        Pages::get().close("CreationCetren");
        school.run(0.5);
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
BENCHMARK(OpenAndScrollWorks)->Arg(250)->Arg(5000)->Iterations(5)->Unit(benchmark::kMillisecond)->UseRealTime();
