#include "engine/Pages.h"
#include "older/Game5EditorPages.h"
#include "older/PoolControll.h"
#include "testing/School.h"

#include <gtest/gtest.h>

TEST(PanelButton, GoesThroughItsStepsAndBackToTheFirst)
{
    School school;
    Pages::get().open("PanelButton");
    ASSERT_TRUE(school.waitFor("1 / 5"));
    for (int step = 0; step < 4; ++step)
        ASSERT_TRUE(school.tap("下一步"));
    EXPECT_TRUE(school.sees("5 / 5"));
    school.settle();
    school.shot("panel-button");
    EXPECT_TRUE(school.tap("再看一遍") && school.sees("1 / 5"));
}

TEST(Game5EditorPages, ItsPromptGoesAfterASecond)
{
    School school;
    Game5EditorPages::OnProtmptPageShow("钢琴准备好了");
    school.run(1.5);
    EXPECT_TRUE(school.sees("钢琴准备好了"));
    Game5EditorPages::OnProtmptPageHide();
    school.run(1.5);
    EXPECT_FALSE(school.sees("钢琴准备好了"));
}

TEST(PoolControll, HandsOutAgainWhatCameBack)
{
    School school;
    QQuickItem *first = PoolControll::Spawn("Engine/Loadimage"), *second = PoolControll::Spawn("Engine/Loadimage");
    EXPECT_NE(first, second);
    PoolControll::UnSpawn(first);
    PoolControll::UnSpawn(first);
    EXPECT_EQ(PoolControll::Spawn("Engine/Loadimage"), first);
    EXPECT_NE(PoolControll::Spawn("Engine/Spinner"), first);
}
