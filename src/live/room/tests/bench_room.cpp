// The live room page: its opening, and a class with thousands of comments.
#include "live/room/LliveBroadcasting.h"
#include "live/tab/tests/LiveSchool.h"
#include "social/LiveComments.h"
#include "social/game6manger.h"
#include "testing/FrameTimes.h"

static LiveSchool::LiveRoom firstTeachersRoom()
{
    LiveSchool::LiveRoom room;
    room.Id = 1;
    room.UserId = LiveSchool::idOf(1).toLongLong();
    return room;
}

// From the call to the end of the first frame. Run one at a time: only the first opening in a program is a cold one.
static void OpenRoom(benchmark::State &state, bool asAudience)
{
    School school({.messaging = true});
    school.waitInRealTime([] { return false; }, 4000); // the pages' files are read meanwhile
    for (auto _ : state) {
        if (asAudience)
            LliveBroadcasting::join(firstTeachersRoom());
        else
            Pages::get().open(LliveBroadcasting::PageName);
        school.frame();
    }
}
BENCHMARK_CAPTURE(OpenRoom, Setup, false)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(OpenRoom, Audience, true)->Iterations(1)->Unit(benchmark::kMillisecond);

struct BusyRoom : LiveSchool {
    static constexpr int Comments = 5000;

    BusyRoom()
    {
        LliveBroadcasting::join(firstTeachersRoom());
        emit cloud.userVideoAvailable(idOf(1), true);
        for (int number = 0; number < Comments; ++number)
            comment();
        settle();
    }
    static void comment()
    {
        auto &all = game6manger::AllMess();
        const int number = all.rowCount();
        all.append({{"1", QString("琴友 %1").arg(number % 200), QString("老师弹得真好[#微笑]").repeated(1 + number % 5)}});
    }
};

// Sixty further comments a second.
static void CommentsPourIn(benchmark::State &state)
{
    BusyRoom school;
    FrameTimes times;
    for (auto _ : state)
        for (int frame = 0; frame < 600; ++frame) {
            BusyRoom::comment();
            times.frame(school);
        }
    times.report(state);
}
BENCHMARK(CommentsPourIn)->Iterations(1)->Unit(benchmark::kSecond);

static void ScrollBackThroughComments(benchmark::State &state)
{
    BusyRoom school;
    QQuickItem *list = school.find("liveComments");
    FrameTimes times;
    for (auto _ : state)
        for (int frame = 0; frame < 600; ++frame) {
            list->setProperty("contentY", list->property("contentY").toDouble() - 150);
            times.frame(school);
        }
    times.report(state);
}
BENCHMARK(ScrollBackThroughComments)->Iterations(1)->Unit(benchmark::kSecond);
