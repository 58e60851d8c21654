#include "engine/Pages.h"
#include "testing/School.h"
#include "workshop/camera/Webcam_Test.h"
#include "workshop/net/UDPManager.h"

#include <gtest/gtest.h>

TEST(WebcamPage, ShowsTheCameraAndTheLastDatagram)
{
    School school;
    Pages::get().open("Webcam_Test");
    auto *webcam = school.script<Webcam_Test>();
    ASSERT_TRUE(school.waitFor([&] { return webcam->camera()->state() == Camera::Running; }));
    EXPECT_TRUE(school.waitFor([&] { return webcam->aspectRatio() > 1; }));
    ASSERT_TRUE(school.tap("开始接收") && school.waitFor([&] { return !school.sees("开始接收"); }));
    UDPManager::UDPSendMessage("127.0.0.1", UDPManager::Portnumber(), "QK");
    EXPECT_TRUE(school.waitFor("514B") && school.sees("QK"));
    UDPManager::UDPSendMessage("127.0.0.1", UDPManager::Portnumber(), "");
    EXPECT_TRUE(school.waitFor([&] { return !school.sees("514B"); }));
    school.shot("webcam");
}
