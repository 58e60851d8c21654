// The square with 5,000 works, each with a cover of its own address.
#include "SquareSchool.h"
#include "engine/widgets/Pictures.h"
#include "testing/FrameTimes.h"

#include <QPainter>

#include <malloc.h>

using QK::WebAPI::Client::ViewCreativeCenter;

/// The works are in the cache of the teaching tab. Covers come from the disk; the server is gone.
struct LargeSquare : SquareSchool {
    LargeSquare(qint64 count, QSize screen) : SquareSchool(screen)
    {
        QImage cover(1280, 720, QImage::Format_RGB32);
        QPainter(&cover).fillRect(cover.rect(), QGradient(QGradient::SunnyMorning));
        cover.save(path("cover.jpg"));
        Pictures::setFetch([file = path("cover.jpg")](const QString &) { return file; });
        QList<ViewCreativeCenter> works;
        for (int number = 1; number <= count; ++number)
            works.append({.Id = number,
                          .UserId = number % 200,
                          .HeadLine = QString("第 %1 首练习曲").arg(number),
                          .NickName = QString("琴友 %1").arg(number % 200),
                          .HeaderImg = QString("avatar%1").arg(number % 200),
                          .Summary = "今天也要练琴四十分钟！",
                          .PosterImg = QString("cover%1").arg(number)});
        SerializeDataManager::SaveData(SqureData::Paths(), "TeachCreate", works);
        stopServer();
    }
    void open()
    {
        square().OnStudyDataClick();
        waitFor([this] { return square().works()->state() == LoadState::Ready; }, 0);
    }
};

static double allocatedMegabytes() { return double(mallinfo2().uordblks + mallinfo2().hblkhd) / 1e6; }

// From the tap to the first frame with rows.
static void OpenCachedTab(benchmark::State &state)
{
    LargeSquare school(state.range(), {1242, 2688});
    for (auto _ : state)
        school.open();
}
BENCHMARK(OpenCachedTab)->Arg(50)->Arg(5000)->Iterations(1)->Unit(benchmark::kMillisecond);

// Through all works, each second frame bringing new rows: about four times the speed of the fastest flick.
static void ScrollThroughAll(benchmark::State &state)
{
    constexpr int Works = 5000;
    LargeSquare school(Works, {int(state.range(0)), int(state.range(1))});
    school.open();
    school.square().ScorllViews();
    school.settle();
    QQuickItem *feed = school.feed();
    const double pixelsPerFrame = feed->property("cellHeight").toDouble() / 2;
    const int frames = int((feed->property("contentHeight").toDouble() - 2 * feed->height()) / pixelsPerFrame);
    FrameTimes times;
    for (auto _ : state)
        for (int frame = 0; frame < frames; ++frame) {
            feed->setProperty("contentY", frame * pixelsPerFrame);
            times.frame(school);
            if (frame == frames / 10)
                state.counters["allocatedMBAfterATenth"] = allocatedMegabytes();
        }
    state.counters["allocatedMBAtTheEnd"] = allocatedMegabytes();
    times.report(state);
}
BENCHMARK(ScrollThroughAll)->Args({1242, 2688})->Args({1600, 2560})->Iterations(1)->Unit(benchmark::kSecond);
