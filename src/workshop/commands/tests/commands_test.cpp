#include "engine/Pages.h"
#include "older/link/OlderPianoLink.h"
#include "testing/School.h"
#include "workshop/commands/sendDate.h"

#include <gtest/gtest.h>

TEST(CommandPage, ComposesACommandForEachFilledRow)
{
    School school;
    auto &link = OlderPianoLink::loaclGame();
    link.linkAccepted();
    ASSERT_TRUE(Pages::get().open("sendDate"));
    for (const char *placeholder : {"琴键", "参数", "力度"})
        ASSERT_TRUE(school.type(placeholder, "7")); // of the last row
    auto *script = school.script<sendDate>();
    const char *rows[][3] = {{"1", "2", "3"}, {"7", "", "40"}, {"7", "5", "40"}};
    for (int row = 0; row < 3; ++row)
        for (int field = 0; field < 3; ++field)
            script->setField(row, field, rows[row][field]);

    ASSERT_TRUE(school.tap("按下"));
    EXPECT_TRUE(school.sees("DN0102003DY\nDN0705040DY\nDN0707007DY"));
    school.shot("commands");
    ASSERT_TRUE(school.tap("松开"));
    EXPECT_TRUE(school.sees("ZD0100ZY\nZD0700ZY\nZD0700ZY"));
    ASSERT_EQ(link.soketeByteSList.size(), 6);
    EXPECT_EQ(link.soketeByteSList.last().data, "ZD0700ZY\r\n");
    link.close();
}
