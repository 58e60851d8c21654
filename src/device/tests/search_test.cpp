#include "device/QKPianoList.h"
#include "device/ble_Manger.h"
#include "testing/School.h"

#include <gtest/gtest.h>

TEST(PianoSearch, TipsComeOnlyAfterAWhile)
{
    School school;
    ble_Manger::open();
    school.run(4);
    EXPECT_TRUE(school.sees("正在寻找钢琴…"));
    EXPECT_FALSE(school.sees("防火墙放行了吗？"));
    school.run(2);
    EXPECT_TRUE(school.sees("防火墙放行了吗？"));
}

TEST(PianoSearch, APianoThatFallsSilentMovesNoRow)
{
    School school;
    ble_Manger::open();
    auto &list = QKPianoList::get();
    const auto now = std::chrono::steady_clock::now();
    for (uint8_t number : {1, 2, 3}) {
        QKPianoList::QKPiano piano({1, 1}, {}, {2, 0, 0, 0, 0, number}, {10, 0, 0, number}, 5078);
        piano.LastActionTime = now + std::chrono::hours(number);
        list.add(piano);
    }
    school.settle();
    const QPointF third = Pupil::middleOf(school.find("10.0.0.3"));
    list.setSilent(now + std::chrono::hours(3));
    school.settle();
    school.shot("silent-pianos");
    EXPECT_TRUE(school.sees("现在没有回应"));
    EXPECT_EQ(Pupil::middleOf(school.find("10.0.0.3")), third);
    ble_Manger::close();
    EXPECT_TRUE(school.waitFor([&] { return list.rowCount() == 1; }));
}
