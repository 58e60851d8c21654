/*
 * Tests the slider page by tapping its buttons and reading the log, and the curve by its ends and
 * middle.
 */
#include "base/Debugger.h"
#include "engine/Pages.h"
#include "testing/School.h"
#include "workshop/trials/LoadManger.h"

#include <gmock/gmock.h>

TEST(SliderTestPage, LogsTheValueAsAChannel)
{
    School school;
    Pages::get().open("NewBehaviourScript");
    ASSERT_TRUE(school.waitFor("前景"));
    school.settle();
    school.shot("slider-test");
    // Drops what opening the page may have logged, since ElementsAre below accepts exactly two
    // lines.
    Debugger::clear();
    EXPECT_TRUE(school.tap("前景"));
    school.find("valueSlider")->setProperty("value", 0.2);
    EXPECT_TRUE(school.tap("背景"));
    // The first tap logs the slider at 0, the second 0.2 * 255 = 51.
    EXPECT_THAT(Debugger::lines(), testing::ElementsAre("0", "51"));
}

TEST(Curve, GoesFromEndToEnd)
{
    const QPointF from(200, 100), pull(300, 200), to(400, 100);
    EXPECT_EQ(LoadManger::Bezier(from, pull, to, 0), from);
    // x is 0.25 * 200 + 0.5 * 300 + 0.25 * 400 = 300; y is 25 + 100 + 25 = 150.
    EXPECT_EQ(LoadManger::Bezier(from, pull, to, 0.5), QPointF(300, 150));
    EXPECT_EQ(LoadManger::Bezier(from, pull, to, 1), to);
}
