#include "home/guide/Guide.h"

#include "engine/Pages.h"
#include "testing/School.h"

#include <gtest/gtest.h>

struct GuideTest : testing::Test {
    School school;
    Guide *guide = school.script<Guide>();

    GuideTest() { Guide::isGuidStart = true; }
    bool comesTo(int step)
    {
        const bool there = school.waitFor([&] { return guide->step() == step && school.sees(guide->text()); });
        school.settle();
        school.run(0.6);
        school.shot("guide-" + QString::number(step));
        return there;
    }
};

TEST_F(GuideTest, LeadsOverTheTabsToTheFirstSongAndOverItsPage)
{
    ASSERT_TRUE(comesTo(0));
    ASSERT_TRUE(school.tap("pianoButton"));
    ASSERT_TRUE(school.waitFor("连接钢琴"));
    EXPECT_FALSE(school.sees("跳过")) << "it waits behind the page that its control has opened";
    school.back();
    ASSERT_TRUE(comesTo(1));

    school.tap(school.middleOf(school.find("tab2")));
    school.key(Qt::Key_Space);
    for (auto *button : {"跳过", "下一步", "跳过", "下一步"}) {
        school.key(Qt::Key_Tab);
        EXPECT_EQ(school.window().activeFocusItem()->property("text").toString().toStdString(), button);
    }
    EXPECT_EQ(Pages::get().shown(), QStringList("SquarePage")) << "nothing but the framed control is reached";
    EXPECT_EQ(guide->step(), 1);
    ASSERT_TRUE(school.tap("tab0"));
    EXPECT_EQ(Pages::get().tab(), "Musics");

    for (int step = 2; step <= 15; ++step) {
        ASSERT_TRUE(comesTo(step)) << step;
        if (step == 12)
            school.tap("songComments");
        else
            school.key(Qt::Key_Return);
    }
    EXPECT_FALSE(guide->isOnScreen());
    EXPECT_TRUE(Pages::get().isOpen("SingMusicPage"));

    school.back();
    ASSERT_TRUE(school.tap("我的"));
    ASSERT_TRUE(comesTo(16));
    ASSERT_TRUE(school.tap("personCentre"));
    EXPECT_TRUE(school.waitFor([&] { return guide->step() == -1 && Pages::get().isOpen("PerSonCen"); }));
}

TEST_F(GuideTest, TheFirstSongLeadsOnOnce)
{
    school.frame();
    guide->Show(6);
    guide->Show(9);
    ASSERT_TRUE(comesTo(9));
    ASSERT_TRUE(school.tap("firstSong"));
    EXPECT_TRUE(comesTo(10));
}

TEST_F(GuideTest, EndsWhenNoSongComes)
{
    school.stopServer();
    school.frame();
    guide->Show(6);
    guide->Show(9);
    EXPECT_TRUE(school.waitFor([&] { return guide->step() == -1; }));
}

TEST(GuideOnAWideScreen, KeepsItsButtonsInReach)
{
    School school({.screen = {2560, 1600}});
    Guide *guide = school.script<Guide>();
    school.frame();
    for (int step : {6, 9}) { // the hole is about as high as the screen
        guide->Show(step);
        ASSERT_TRUE(school.waitFor([&] { return school.sees(guide->text()); }));
        school.run(1);
        ASSERT_TRUE(school.tap("下一步"));
        EXPECT_TRUE(school.waitFor([&] { return guide->step() == step + 1; })) << step;
    }
}
