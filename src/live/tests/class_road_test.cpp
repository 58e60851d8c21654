#include "live/tests/ClassSteps.h"
#include "testing/KeyLog.h"
#include "testing/LiveState.h"
#include "testing/Seat.h"

#include <gtest/gtest.h>

namespace {
/// Strikes and lets go of each key, but for the last, which stays down.
void playAndHold(Seat &source, const QList<int> &keys)
{
    for (int key : keys) {
        source.press(key, 200);
        if (key != keys.last())
            source.press(key, 0);
    }
}
}

// Users 1, 3 and 4: the teacher, the pupil who links up, and the one who comes late.
TEST(ClassRoad, ThreeAppsAndThreePianos)
{
    School late(
        {.telephone = "13800000004", .messaging = true, .watchesLiveRooms = true, .linePatience = std::chrono::seconds(15)});
    Seat teacher(late, "13800000001"), guest(late, "13800000003");
    KeyLog lateKeys(late.connectPiano());
    teacher.connectPiano();
    guest.connectPiano();
    auto until = [&](const std::function<bool()> &isSo) { return late.waitInRealTime(isSo); };
    auto states = [&] { return QStringList{teacher.liveState(), guest.liveState(), liveState(late)}.join(" / "); };
    auto reach = [&](const QString &expected) {
        QString now;
        until([&] { return (now = states()) == expected; });
        EXPECT_EQ(now, expected);
        return now == expected;
    };

    ASSERT_TRUE(steps::openClass(teacher));
    ASSERT_TRUE(reach("piano 1, pictures own /  / "));
    ASSERT_TRUE(steps::joinClass(guest));
    ASSERT_TRUE(reach("piano 1, pictures own / piano 1, pictures 1 / "));
    const QList<int> first{40, 42, 44, 45, 47}, second{52, 51, 49, 47}, third{28, 32, 35};
    playAndHold(teacher, first);
    EXPECT_TRUE(until([&] { return guest.played() == first; }));

    ASSERT_TRUE(guest.tap("申请连线"));
    teacher.holdClock(true); // on a busy machine the pupil's video takes longer than a grant's 3 s
    ASSERT_TRUE(teacher.tap("连线申请") && teacher.tap("同意"));
    ASSERT_TRUE(until([&] { return teacher.liveState().startsWith("piano 3"); }));
    teacher.holdClock(false);
    ASSERT_TRUE(reach("piano 3, pictures 3 own / piano 3, pictures 1 own / "));
    EXPECT_EQ(guest.keysDown(), QList<int>{});

    ASSERT_TRUE(steps::joinClass(late));
    ASSERT_TRUE(reach("piano 3, pictures 3 own / piano 3, pictures 1 own / piano 3, pictures 1 3"));
    playAndHold(guest, second);
    EXPECT_TRUE(until([&] { return teacher.played() == second && lateKeys.struck() == second; }));
    teacher.shot("road-teacher");
    guest.shot("road-co-host");
    late.shot("road-audience");

    ASSERT_TRUE(teacher.tap("结束连线"));
    ASSERT_TRUE(reach("piano 1, pictures own / piano 1, pictures 1 / piano 1, pictures 1"));
    EXPECT_EQ(teacher.keysDown() + lateKeys.down(), QList<int>{});
    playAndHold(teacher, third);
    EXPECT_TRUE(until([&] { return guest.played() == first + third && lateKeys.struck() == second + third; }));
    EXPECT_EQ(teacher.played(), second);

    teacher.kill();
    const auto areTold = [](const QStringList &texts) { return !texts.filter("主播已下线").isEmpty(); };
    EXPECT_TRUE(until([&] { return areTold(late.texts()) && areTold(guest.texts()); }));
    EXPECT_EQ(liveState(late) + guest.liveState(), "");
    EXPECT_TRUE(until([&] { return lateKeys.down().isEmpty() && guest.keysDown().isEmpty(); }));
    EXPECT_EQ(guest.played(), first + third);
    EXPECT_EQ(lateKeys.struck(), second + third);
    EXPECT_TRUE(late.tap("知道了") && until([&] { return late.sees("暂无内容～"); }));
}
