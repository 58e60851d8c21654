#include "testing/Seat.h"

#include <gtest/gtest.h>

TEST(Seats, ThreePeopleAtOneServer)
{
    School teacher({.telephone = "13800000001"});
    Seat first(teacher, "13800000003"), second(teacher, "13800000004");
    first.connectPiano();
    ASSERT_TRUE(first.waitFor("钢琴已连接"));
    EXPECT_FALSE(second.sees("钢琴已连接"));

    ASSERT_TRUE(teacher.tap("我的") && first.tap("我的") && second.tap("我的"));
    EXPECT_TRUE(teacher.waitFor("13800000001"));
    EXPECT_TRUE(first.waitFor("13800000003"));
    EXPECT_TRUE(second.waitFor("13800000004"));
}
