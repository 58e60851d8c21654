#include "engine/Pages.h"
#include "older/DataSoureRank.h"
#include "older/Game5EditorPages.h"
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

TEST(DataSoureRank, BeginsBelowTheFirstThree)
{
    SceneScript owner;
    DataSoureRank ranking(&owner);
    for (int players : {0, 3, 5}) {
        QList<QK::WebAPI::Client::ViewRank> rows(players);
        for (int i = 0; i < players; ++i)
            rows[i].UserID = i + 1;
        ranking.Init(rows);
        EXPECT_EQ(ranking.TotalItemCount(), std::max(0, players - 3));
    }
    EXPECT_EQ(ranking.GetItemDataByIndex(0)->UserID, 4);
}
