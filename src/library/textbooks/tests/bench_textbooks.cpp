// How long the shelf and a book take, from the tap to the end of the first frame that shows them.
#include "engine/Pages.h"
#include "library/catalogue/tests/Library.h"
#include "library/textbooks/Course.h"

#include <benchmark/benchmark.h>

using namespace library_tests;

static void onlyOnce(benchmark::internal::Benchmark *benchmark)
{
    benchmark->Iterations(1)->Repetitions(5)->ReportAggregatesOnly()->Unit(benchmark::kMillisecond);
}

static void OpenShelf(benchmark::State &state)
{
    School school;
    openLibrary(school);
    school.waitInRealTime([] { return false; }, 1000); // the pages' files are read meanwhile
    for (auto _ : state) {
        Pages::get().open(Course::PageName);
        school.frame();
    }
}
BENCHMARK(OpenShelf)->Apply(onlyOnce);

// The book of eleven chapters, from the server or from a cache that holds so many songs.
static void OpenBook(benchmark::State &state)
{
    constexpr int Salony = 4;
    const Textbook &book = Textbook::all()[Salony];
    School school;
    for (const QString &chapter : state.range() ? book.chapters : QStringList())
        SerializeDataManager::SaveData(SeverLoad::LocalAllPaths + "/MusicData/" + book.key, chapter,
                                       QList<Music>(state.range() / book.chapters.size(), song(1, "练习", chapter)));
    openLibrary(school);
    school.tap("教材");
    school.settle();
    Course *course = school.script<Course>();
    for (auto _ : state) {
        course->openBook(Salony);
        school.waitInRealTime([&] { return course->bookAt(Salony)->load()->state() == LoadState::Ready; });
        school.frame();
    }
}
BENCHMARK(OpenBook)->ArgName("cached")->Arg(0)->Arg(22)->Arg(1100)->Apply(onlyOnce);
