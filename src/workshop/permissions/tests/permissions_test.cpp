#include "base/Debugger.h"
#include "engine/Device.h"
#include "engine/Pages.h"
#include "testing/School.h"

#include <gmock/gmock.h>

TEST(PermissionPages, LogEachAnswerAndLeadToTheSettingsAfterAFinalRefusal)
{
    School school;
    int settingsOpened = 0;
    QObject listener;
    QObject::connect(&Device::get(), &Device::appSettingsOpened, &listener, [&] { ++settingsOpened; });
    auto press = [&](const char *button, const char *permission, int answer, const char *logged) {
        const QString name = QStringLiteral("android.permission.") + permission;
        Device::get().setPermission(name, answer);
        Debugger::clear();
        EXPECT_TRUE(school.tap(button));
        EXPECT_THAT(Debugger::lines(), testing::Contains(testing::HasSubstr(logged)));
        Device::get().setPermission(name, 1);
    };

    Pages::get().open("PermissionsStateExample");
    press("麦克风权限", "RECORD_AUDIO", 0, "Microphone 权限不允许");
    press("相机权限", "CAMERA", 2, "Camera 等待询问");
    press("读取相册权限", "READ_EXTERNAL_STORAGE", 1, "ReadPhoto 权限允许");
    press("写入相册权限", "WRITE_EXTERNAL_STORAGE", 0, "WritePhoto 权限不允许");
    school.shot("permissions");

    Pages::get().open("MicrophonePermission");
    press("申请麦克风权限", "RECORD_AUDIO", 1, "权限已开启");
    press("申请麦克风权限", "RECORD_AUDIO", 2, "权限被拒绝");
    EXPECT_EQ(settingsOpened, 0);
    press("申请麦克风权限", "RECORD_AUDIO", 0, "权限被拒绝且不再询问");
    EXPECT_EQ(settingsOpened, 1);
}
