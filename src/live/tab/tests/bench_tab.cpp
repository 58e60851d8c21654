// The live tab with many rooms. Half of them have a cover, and all anchors are in the user cache.
#include "engine/widgets/Pictures.h"
#include "live/tab/LiveMessPage.h"
#include "live/tab/tests/LiveSchool.h"
#include "testing/FrameTimes.h"
#include "webapi/SerializeDataManager.h"
#include "works/square/SqureData.h"

#include <QPainter>

// Through all rooms, each fourth frame bringing a new row: about twice the speed of the fastest flick.
static void ScrollThroughRooms(benchmark::State &state)
{
    LiveSchool school;
    QImage cover(1280, 960, QImage::Format_RGB32);
    QPainter(&cover).fillRect(cover.rect(), QGradient(QGradient::SunnyMorning));
    cover.save(school.path("cover.jpg"));
    Pictures::setFetch([file = school.path("cover.jpg")](const QString &) { return file; });
    QList<LiveSchool::LiveRoom> rooms(state.range());
    QList<QK::WebAPI::Client::User> anchors(state.range());
    for (int i = 0; i < rooms.size(); ++i) {
        rooms[i].Id = rooms[i].UserId = anchors[i].Id = i + 1;
        rooms[i].Title = QString("第 %1 课").arg(i + 1);
        rooms[i].CoverImg = i % 2 ? QString("cover%1").arg(i) : QString();
        anchors[i].NickName = QString("老师 %1").arg(i + 1);
    }
    SerializeDataManager::SaveData(LiveMessPage::LiveRoomPath(), "Lives", rooms);
    SerializeDataManager::SaveData(SqureData::Paths(), "UserDetailCreate", anchors);
    school.server().misbehave(LiveSchool::Trouble::Garbage, 0, "LiveRoom/List");
    school.openTab();
    ListSource *source = school.script<LiveMessPage>()->rooms();
    while (source->TotalItemCount() < rooms.size()) {
        source->RequestLoadMoreDataList();
        school.waitFor([&] { return !source->isLoadingMore(); });
    }
    school.settle();

    QQuickItem *grid = school.find("liveRooms");
    const double pixelsPerFrame = grid->property("cellHeight").toDouble() / 4;
    const int frames = int((grid->property("contentHeight").toDouble() - grid->height()) / pixelsPerFrame);
    FrameTimes times;
    for (auto _ : state)
        for (int frame = 0; frame < frames; ++frame) {
            grid->setProperty("contentY", frame * pixelsPerFrame);
            times.frame(school);
        }
    QElapsedTimer since;
    since.start();
    school.waitInRealTime([&] { return school.sees(anchors.last().NickName + "直播间"); });
    state.counters["last_name_after_ms"] = double(since.elapsed());
    times.report(state);
}
BENCHMARK(ScrollThroughRooms)->Arg(500)->Iterations(1)->Unit(benchmark::kSecond);
