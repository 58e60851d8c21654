#include "engine/Pages.h"
#include "engine/Scenes.h"
#include "practice/falling/game3UImanger.h"
#include "practice/staff/game4Manger.h"
#include "shell/SceneSwitch.h"
#include "testing/School.h"
#include "workshop/games/PoleDetection.h"

#include <gtest/gtest.h>

TEST(PoleExercise, WaitsAtEachNoteAndBeginsAgain)
{
    School school({.screen = {720, 1280}});
    ASSERT_TRUE(Pages::get().open("PoleDetection") && school.tap("开始"));
    auto *line = school.script<LineMove>();
    for (int met = 0; met <= PoleDetection::NoteCount; ++met) {
        ASSERT_TRUE(school.waitFor([&] { return line->Speed == 0; }, 0.1));
        school.run(0.2);
        EXPECT_NEAR(line->lineX() + met % PoleDetection::NoteCount * PoleDetection::NoteGap, PoleDetection::PoleX, 11);
        if (met == 1)
            school.shot("pole");
        met % 2 ? school.key(Qt::Key_A) : school.tap(QPointF(360, 300));
        ASSERT_GT(line->Speed, 0);
    }
}

TEST(SwitchPage, LoadsAGameAloneThatCanBePlayedAndLeft)
{
    School school({.screen = {720, 1280}});
    ASSERT_TRUE(Pages::get().open("SelectScene") && school.tap("落点") && school.waitFor("开始"));
    EXPECT_EQ(Scenes::get().loaded(), QStringList{"game3"});
    EXPECT_TRUE(school.sees("C 大调音阶"));
    EXPECT_EQ(school.script<game3UImanger>()->run().diamondsLeft().size(), 8u);
    ASSERT_TRUE(school.tap("返回"));
    EXPECT_TRUE(school.waitFor([] { return Scenes::get().isLoaded("Load") || Scenes::get().isLoaded(SceneSwitch::MainScene); }));
}

TEST(SwitchPage, LoadsTheStaffGameToo)
{
    School school({.screen = {720, 1280}});
    ASSERT_TRUE(Pages::get().open("gameSelect") && school.tap("走谱"));
    ASSERT_TRUE(school.waitFor([] { return game4Manger::isLoadOver.take(); }));
    EXPECT_EQ(Scenes::get().loaded(), QStringList{"game4"});
    school.settle();
    school.shot("staff-alone");
    school.back();
    EXPECT_TRUE(school.waitFor([] { return Scenes::get().isLoaded("Load") || Scenes::get().isLoaded(SceneSwitch::MainScene); }));
}
