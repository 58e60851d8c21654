#include "base/Files.h"
#include "live/tests/ClassSteps.h"
#include "live/views/VideoService.h"
#include "piano/Piano_Live.h"
#include "testing/KeyLog.h"
#include "testing/LiveState.h"
#include "testing/Seat.h"

#include <gtest/gtest.h>

// With the real video service, which here delivers only every second timeline, and not the first.
TEST(SharingOverVideo, APianoFollowsASourceWithoutACameraThoughTimelinesAreLost)
{
    using QK::Piano::Communication::Manager::Piano_Live;
    School pupil({.messaging = true});
    const auto settings = pupil.path("settings.ini").toStdString();
    base::writeFile(settings, base::readFile(settings).value() + "[camera]\nstandin = none\n");
    Seat teacher(pupil, "13800000001");
    teacher.expectLog("没有(麦克风|摄像头)");
    teacher.connectPiano();
    KeyLog heard(pupil.connectPiano());
    auto until = [&](const std::function<bool()> &isSo) { return pupil.waitInRealTime(isSo); };
    ASSERT_TRUE(steps::openClass(teacher));
    ASSERT_TRUE(until([&] { return teacher.liveState().startsWith("piano 1"); }));
    EXPECT_TRUE(teacher.waitFor("已静音")) << "there is no microphone either";
    ASSERT_TRUE(steps::joinClass(pupil));

    auto *cloud = &VideoService::get();
    int arrived = 0;
    uint32_t latestMs = 0;
    QObject context;
    ASSERT_TRUE(QObject::disconnect(cloud, &rtc::Cloud::seiReceived, nullptr, nullptr));
    QObject::connect(cloud, &rtc::Cloud::seiReceived, &context, [&](const QString &userId, const QByteArray &timeline) {
        if (++arrived % 2 == 1)
            return;
        latestMs = timeline.toUInt();
        Video_KAVUUI::instance->sharing()->takeTimeline(userId, timeline);
    });
    ASSERT_TRUE(until([&] { return liveState(pupil) == "piano 1, pictures 1"; }));
    EXPECT_GE(arrived, 2);
    pupil.shot("no-camera");

    for (int key : {40, 44, 47}) {
        teacher.press(key, 200);
        teacher.press(key, 0);
    }
    EXPECT_TRUE(until([&] { return heard.struck() == QList{40, 44, 47} && heard.down().isEmpty(); }));

    // A piano that has run away is brought back by the timelines that are left.
    Piano_Live::AlignTime(latestMs + 1000000, true);
    EXPECT_TRUE(until([&] { return Piano_Live::TimeLine() <= latestMs + 500; }));
}
