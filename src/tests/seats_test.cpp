#include "testing/Seat.h"

#include <QFile>
#include <QProcess>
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

TEST(Seats, AnAppThatIsToldToEndDoesSoInGoodOrder)
{
    School school({.telephone = {}});
    QProcess app;
    app.start(QCoreApplication::applicationDirPath() + "/qinfang",
              {"--settings", school.path("settings.ini"), "--data", school.path("other")});
    ASSERT_TRUE(school.waitInRealTime([&] { return QFile::exists(school.path("other")); }));
    app.terminate();
    app.terminate(); // as from Ctrl-C and then from ./run
    ASSERT_TRUE(app.waitForFinished(60000));
    EXPECT_EQ(app.exitStatus(), QProcess::NormalExit);
    EXPECT_EQ(app.exitCode(), 0);
}
