#include "older/pictures/ScreenTexts.h"
#include "testing/TestStage.h"

#include <QImage>
#include <gtest/gtest.h>

TEST(ScreenTexts, PartsOfTheScreenAsBase64)
{
    TestStage stage;
    stage.frame();
    RoutineClock routines;
    const auto sizeOf = [](const QString &text) {
        return ScreenTexts::Base64ToImg(QByteArray::fromBase64(text.toLatin1())).size();
    };

    routines.start(ScreenTexts::Screenshot(10, 20, 300, 200, true));
    EXPECT_TRUE(ScreenTexts::lineScreenshotIsRun);
    routines.tick(0.016);
    EXPECT_FALSE(ScreenTexts::lineScreenshotIsRun);
    EXPECT_EQ(sizeOf(ScreenTexts::lineImageString), QSize(300, 200));

    routines.start(ScreenTexts::CaptureCamera(stage.window.stage(), {5, 5, 30, 20}));
    routines.tick(0.016);
    EXPECT_EQ(sizeOf(ScreenTexts::imageString), QSize(30, 20));
}
