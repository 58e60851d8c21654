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
