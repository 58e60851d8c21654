#include "engine/Device.h"
#include "media/capture/StandIn.h"
#include "media/qr/QrPicture.h"
#include "media/qr/QrReader.h"
#include "social/contacts/tests/ContactsSchool.h"
#include "social/scan/AddFriendScanner.h"
#include "social/scan/QRCodeDraw.h"
#include "testing/TestGallery.h"

namespace {

void holdBeforeTheCamera(School &school, const QString &text)
{
    QImage view(720, 1280, QImage::Format_RGB32);
    view.fill(QColor("#8a8078"));
    QPainter(&view).drawImage(QRect(180, 430, 360, 360), QrPicture::modulesOf(text));
    view.save(school.path("view.png"));
    capture::StandIn::set({school.path("view.png"), true});
}

}

TEST(FriendCode, OnlyAnIdBehindThePrefixCounts)
{
    const std::pair<const char *, const char *> cases[] = {
        {"AddFriend:51234", "51234"}, {"AddFriend:51234:x", "51234"}, {"AddFriend", ""}, {"AddFriend:", ""},
        {"addfriend:1", ""},          {"https://a/AddFriend:1", ""}};
    for (const auto &[code, id] : cases)
        EXPECT_EQ(AddFriendScanner::userIdIn(code), id) << code;
}

TEST(FriendCode, ThePictureCanBeReadEvenWithItsMarginCutOff)
{
    for (const QString id : {"7", "51234", "100000003", "9223372036854775807"})
        EXPECT_EQ(QrReader::read(QRCodeDraw::encoded(id).copy(32, 32, 190, 190)), "AddFriend:" + id);
    EXPECT_EQ(QRCodeDraw::fileNameAt({{2024, 3, 3}, {9, 7, 2}}), "202433972.png");
}

TEST(QrCard, SavingIsToldAsItWentAndTheSavedPictureOpensTheCard)
{
    ContactsSchool school;
    TestGallery gallery;
    school.open("erweima");
    EXPECT_TRUE(school.sees("ID 100000003"));
    school.look("qr-card");

    school.open("erweima", {{"userId", "100000002"}});
    gallery.addFile("GalleryTest", "a file in the album's place");
    expectLog("album: can.t make the folder");
    ASSERT_TRUE(school.tap("保存图片"));
    EXPECT_EQ(school.takePrompt(), "保存失败，请重试");
    QFile::remove(gallery.path("GalleryTest"));
    ASSERT_TRUE(school.tap("保存图片"));
    EXPECT_EQ(school.takePrompt(), "保存成功，请前往相册查看");

    const QString tab = Pages::get().tab();
    ASSERT_TRUE(school.tap("扫一扫") && school.tap("相册") && school.tap("GalleryTest"));
    ASSERT_TRUE(school.tap(QDir(gallery.path("GalleryTest")).entryList({"*.png"}).value(0)));
    EXPECT_TRUE(school.waitFor("加为好友") && school.sees("ID 100000002"));
    EXPECT_FALSE(Pages::get().isOpen("QRcode"));
    EXPECT_EQ(Pages::get().tab(), tab);
}

TEST(Scanner, AFriendCodeBeforeTheCameraOpensTheCardOverTheMessageTab)
{
    ContactsSchool school;
    holdBeforeTheCamera(school, "AddFriend:100000002");
    Pages::get().open("QRcode");
    auto *scanner = school.script<AddFriendScanner>();
    ASSERT_TRUE(school.waitFor([&] { return !scanner->camera()->frame().isNull(); }, 0.0001));
    school.run(1);
    EXPECT_TRUE(Pages::get().isOpen("QRcode")) << "the first picture is read after 2.5 s";
    school.shot("scanner");
    EXPECT_TRUE(school.waitFor("加为好友"));
    EXPECT_FALSE(Pages::get().isOpen("QRcode"));
    EXPECT_EQ(Pages::get().tab(), "MessPage");

    holdBeforeTheCamera(school, "AddFriend:999999999");
    Pages::get().open("QRcode");
    EXPECT_EQ(school.takePrompt(), "查找不到该用户");
}

TEST(Scanner, OtherCodesAreShownAndScanningGoesOn)
{
    School school({.screen = {720, 1280}});
    Device::get().setPermission("android.permission.CAMERA", 0);
    holdBeforeTheCamera(school, "<b>https://example.invalid</b>");
    Pages::get().open("QRcode");
    ASSERT_TRUE(school.waitFor("请前往设置打开相机权限") && school.tap("取消"));
    Device::get().setPermission("android.permission.CAMERA", 1);
    EXPECT_TRUE(school.waitFor("<b>https://example.invalid</b>"));
    school.shot("scanner-text");
    ASSERT_TRUE(school.tap("我的二维码"));
    EXPECT_TRUE(Pages::get().isOpen("erweima") && !Pages::get().isOpen("QRcode"));

    holdBeforeTheCamera(school, "AddFriend:100000002");
    Pages::get().open("CodeScanningLogin");
    EXPECT_TRUE(school.waitFor("AddFriend:100000002"));
    EXPECT_EQ(school.script<CodeScanningLogin>()->camera()->state(), Camera::Running);
}
