// What the song page and the demo video cost the main thread.
#include "engine/Pages.h"
#include "library/song/SingDetails.h"
#include "library/song/SingViio.h"
#include "testing/School.h"
#include "webapi/HttpApi.h"

#include <benchmark/benchmark.h>

namespace {
SingDetails::Music odeToJoy() { return QK::WebAPI::Client::HttpApi::GetMusical(19).value().Data.value(); }

// From the tap to the first frame with the page in it. In a new app, so each is a first opening.
void OpenSongPage(benchmark::State &state)
{
    School school;
    school.waitInRealTime([] { return false; }, 2000); // the pages' files are read meanwhile
    const auto song = odeToJoy();
    for (auto _ : state) {
        SingDetails::open(song);
        school.frame();
        state.PauseTiming();
        school.settle();
        school.back();
        school.settle();
        state.ResumeTiming();
    }
}
BENCHMARK(OpenSongPage)->Unit(benchmark::kMillisecond)->Iterations(1)->Repetitions(5);

// The first run also loads libmpv, and streams.
void VideoToFirstPicture(benchmark::State &state)
{
    School school;
    school.settle();
    SingDetails::open(odeToJoy());
    school.settle();
    for (auto _ : state) {
        Pages::get().open(SingViio::PageName);
        auto *player = school.script<SingViio>()->player();
        school.waitInRealTime([&] { return !player->frame().isNull(); });
    }
    school.settle();
}
BENCHMARK(VideoToFirstPicture)->Unit(benchmark::kMillisecond)->Iterations(1)->Repetitions(2)->UseRealTime();

// Taking one picture of the video and drawing it; the CPU column counts.
void VideoFrame(benchmark::State &state)
{
    School school;
    school.settle();
    SingDetails::open(odeToJoy());
    Pages::get().open(SingViio::PageName);
    auto *player = school.script<SingViio>()->player();
    school.waitInRealTime([&] { return player->positionSeconds() > 1; });
    for (auto _ : state) {
        for (const qint64 last = player->frame().cacheKey(); player->frame().cacheKey() == last;)
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        school.frame();
    }
}
BENCHMARK(VideoFrame)->Unit(benchmark::kMillisecond)->Iterations(100);
}
