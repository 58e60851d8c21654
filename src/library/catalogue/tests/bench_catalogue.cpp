// The library with a catalogue of 50 and of 5,000 songs, each with a poster of its own address.
#include "engine/Pages.h"
#include "engine/widgets/Pictures.h"
#include "library/catalogue/tests/Library.h"
#include "library/search/SousuoButton.h"
#include "testing/FrameTimes.h"
#include "webapi/HttpApi.h"

#include <QFile>
#include <benchmark/benchmark.h>

#include <malloc.h>
#include <unistd.h>

using namespace library_tests;
using QK::WebAPI::Client::HttpApi;

/// The app with a stored catalogue of so many songs. Posters come from the disk; the server is gone.
struct LargeLibrary : School {
    explicit LargeLibrary(qint64 count)
    {
        const QList<Music> real = MusicDataLoads::getMusicalList(1, 32, {}, 999).value.value();
        QHash<QString, QString> posterFiles;
        QList<Music> songs;
        for (const Music &song : real)
            posterFiles[song.MusicPath] = HttpApi::GetImgCache(song.MusicPath + song.Poster);
        for (int number = 0; number < count; ++number) {
            Music song = real[number % real.size()];
            song.Id = number + 1;
            song.Title += QString(" No.%1").arg(number);
            song.Poster = QString("#%1").arg(number);
            songs.append(song);
        }
        storeCatalogue(songs);
        Pictures::setFetch([posterFiles](const QString &address) { return posterFiles.value(address.section(u'#', 0, 0)); });
        stopServer();
    }
    void readCatalogue()
    {
        MusicDataLoads::load();
        waitFor([] { return !MusicDataLoads::DataAll->isEmpty(); });
    }
};

static double residentMegabytes()
{
    QFile file("/proc/self/statm");
    file.open(QIODevice::ReadOnly);
    return file.readAll().split(' ').value(1).toDouble() * double(sysconf(_SC_PAGESIZE)) / 1e6;
}

// Unlike the resident size, this leaves out what the allocator keeps for later.
static double allocatedMegabytes() { return double(mallinfo2().uordblks + mallinfo2().hblkhd) / 1e6; }

static void ReadStoredCatalogue(benchmark::State &state)
{
    LargeLibrary school(state.range());
    school.settle();
    for (auto _ : state)
        school.readCatalogue();
}
BENCHMARK(ReadStoredCatalogue)->Arg(50)->Arg(5000)->Iterations(1)->Unit(benchmark::kMillisecond);

// From the tap to the end of the first frame with cells.
static void OpenTab(benchmark::State &state)
{
    LargeLibrary school(state.range());
    school.readCatalogue();
    school.run(1);
    school.settle();
    for (auto _ : state) {
        Pages::get().open("Musics");
        school.frame();
    }
    if (!school.sees("firstSong"))
        state.SkipWithError("no cell in the first frame");
}
BENCHMARK(OpenTab)->Arg(50)->Arg(5000)->Iterations(1)->Repetitions(7)->ReportAggregatesOnly()->Unit(benchmark::kMillisecond);

// A letter that every title has, into the empty box, to the end of the next frame.
static void TypeALetter(benchmark::State &state)
{
    LargeLibrary school(state.range());
    openLibrary(school);
    school.tap("想弹哪一首？");
    school.settle();
    auto *search = school.script<SousuoButton>();
    for (auto _ : state) {
        state.PauseTiming();
        search->ClearInputClick();
        school.frame();
        state.ResumeTiming();
        search->Changed_Value("n");
        school.frame();
    }
    if (!school.sees("小星星 No.0"))
        state.SkipWithError("no match in the next frame");
}
BENCHMARK(TypeALetter)->Arg(50)->Arg(5000)->Iterations(40)->Unit(benchmark::kMillisecond);

// Through all posters at the speed of the fastest flick. It takes about two minutes.
static void ScrollThroughAll(benchmark::State &state)
{
    LargeLibrary school(state.range());
    openLibrary(school);
    QQuickItem *grid = school.find("allSongs");
    constexpr double PixelsPerFrame = 8000 / 60.0;
    const int frames = int((grid->property("contentHeight").toDouble() - 2 * grid->height()) / PixelsPerFrame);
    FrameTimes times;
    for (auto _ : state)
        for (int frame = 0; frame < frames; ++frame) {
            grid->setProperty("contentY", frame * PixelsPerFrame);
            times.frame(school);
            if (frame == frames / 10) {
                state.counters["MBAfterATenth"] = residentMegabytes();
                state.counters["allocatedMBAfterATenth"] = allocatedMegabytes();
            }
        }
    times.report(state);
    state.counters["allocatedMBAtTheEnd"] = allocatedMegabytes();
    state.counters["MBAtTheEnd"] = residentMegabytes();
}
BENCHMARK(ScrollThroughAll)->Arg(5000)->Iterations(1)->Unit(benchmark::kSecond);
