/*
 * Taps through the LiveStreamings page and checks that its buttons change what the page shows, and
 * that the page stays open until the last tap closes it.
 */
#include "engine/Pages.h"
#include "testing/School.h"

#include <gtest/gtest.h>

TEST(LiveStreamings, ItsButtonsChangeOnlyThePage)
{
    School school;
    Pages::get().open("LiveStreamings");
    ASSERT_TRUE(school.tap("关注"));
    EXPECT_FALSE(school.sees("关注"));
    ASSERT_TRUE(school.tap("主播") && school.tap("+关注") && school.waitFor("已关注"));
    ASSERT_TRUE(school.tap("加好友") && school.waitFor("已发送好友请求") && school.tap("关闭"));
    ASSERT_TRUE(school.tap("举报") && school.tap("关闭") && school.tap("返回"));
    EXPECT_FALSE(Pages::get().isOpen("LiveStreamings"));
}
