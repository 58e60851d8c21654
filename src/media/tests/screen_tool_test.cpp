#include "engine/Device.h"
#include "media/ScreenTool.h"
#include "testing/TestStage.h"

#include <QQuickItem>
#include <QTemporaryDir>
#include <gtest/gtest.h>

TEST(ScreenTool, WritesTheScreenOrAPartOfItAndCallsBackOnlyThen)
{
    TestStage stage;
    stage.window.setColor(Qt::blue);
    stage.frame();
    const QTemporaryDir folder;
    ScreenTool &tool = ScreenTool::Instance();

    tool.ScreenShotFile(folder.filePath("whole.png"));
    EXPECT_EQ(QImage(folder.filePath("whole.png")).size(), Device::get().screen());
    EXPECT_THROW(tool.ScreenShotFile(folder.filePath("whole.png/below.png")), std::system_error);
    EXPECT_EQ(tool.CameraCapture(stage.window.stage(), {5, 5, 30, 20}, folder.filePath("item.png")).size(), QSize(30, 20));

    int calls = 0;
    RoutineClock routines;
    routines.start(tool.ScreenCapture({10, 10, 100.7, 50.2}, folder.filePath("part.png"), [&] { ++calls; }));
    EXPECT_EQ(calls, 0);
    routines.tick(0.016);
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(QImage(folder.filePath("part.png")).size(), QSize(100, 50));
}
