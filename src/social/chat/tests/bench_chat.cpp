// From a send to the other's bubble, and flicking through a chat of 5,000 messages.
#include "engine/Pages.h"
#include "messaging/ToolBox.h"
#include "social/chat/ChatRoom.h"
#include "social/game6manger.h"
#include "testing/FrameTimes.h"
#include "testing/Peer.h"

static ChatRoom &openTeachersChat(School &school)
{
    game6manger::statrChat(im::Conv::user("100000001"));
    ChatRoom &room = *school.script<ChatRoom>();
    school.waitFor([&] { return room.older() != ChatRoom::Loading; });
    school.settle();
    return room;
}

static im::Element typed(const QString &text)
{
    return ToolBox::customMessage{ToolBox::customMessageType::Messge, text}.toElement();
}

// Until the end of the frame that draws the new row.
static void SendToBubble(benchmark::State &state)
{
    School school({.messaging = true});
    Peer teacher(school, "13800000001");
    const ChatHistory &history = *openTeachersChat(school).history();
    std::vector<double> timesMs;
    for (auto _ : state) {
        const int before = history.rowCount();
        QElapsedTimer clock;
        clock.start();
        teacher.im.MsgSendMessage(teacher.im.newMessage(im::Conv::user("100000003"), typed("左手再轻一点")));
        while (history.rowCount() == before && !clock.hasExpired(20000))
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        school.frame();
        timesMs.push_back(double(clock.nsecsElapsed()) / 1e6);
        state.SetIterationTime(timesMs.back() / 1e3);
        school.waitInRealTime([&] { return clock.hasExpired(100); });
    }
    std::ranges::sort(timesMs);
    state.counters["median_ms"] = timesMs[timesMs.size() / 2];
    state.counters["p95_ms"] = timesMs[timesMs.size() * 95 / 100];
}
BENCHMARK(SendToBubble)->Iterations(100)->UseManualTime()->Unit(benchmark::kMillisecond);

// The service would take minutes to accept so many, so they are put into the list as its pages would be.
static void FlickThroughLongChat(benchmark::State &state)
{
    School school({.messaging = true});
    ChatRoom &room = openTeachersChat(school);
    for (int id = 5000; id > 0; --id) {
        im::Message message = IMSDK::get().newMessage(
            game6manger::openChat(), typed(QString("第%1句[#微笑]").arg(id) + QString("慢慢练，").repeated(id % 5 * 3)));
        message.id = id - 5001;
        message.timeMs -= (5000 - id) * qint64(id % 7 ? 1000 : 400'000);
        if (id % 3)
            message.sender = {"100000001", "老师", {}, {}};
        room.history()->put({message});
    }
    school.settle();
    QQuickItem *list = school.find("chatList");
    FrameTimes times;
    for (auto _ : state)
        times.flick(school, list);
    times.report(state);
    state.counters["scrolled_px"] = -list->property("contentY").toDouble();
}
BENCHMARK(FlickThroughLongChat)->Iterations(60)->Unit(benchmark::kMillisecond);
