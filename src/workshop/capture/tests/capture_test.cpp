#include "base/Debugger.h"
#include "engine/Pages.h"
#include "testing/School.h"
#include "workshop/capture/CameraManager.h"
#include "workshop/capture/JPG.h"
#include "workshop/capture/VedioClips.h"

#include <QDesktopServices>
#include <QDir>

#include <gmock/gmock.h>

class FolderViewer : public QObject {
    Q_OBJECT
public:
    FolderViewer() { QDesktopServices::setUrlHandler("file", this, "open"); }
    ~FolderViewer() override { QDesktopServices::unsetUrlHandler("file"); }
    Q_INVOKABLE void open(const QUrl &url) { opened += url.toLocalFile(); }
    QStringList opened;
};

TEST(PictureSequencePage, SavesWhatTheCameraSeesWhileItsButtonIsHeld)
{
    School school;
    FolderViewer viewer;
    Pages::get().open("JPG");
    auto *recorder = school.script<JPG>();
    ASSERT_TRUE(school.waitFor("按住录制"));
    ASSERT_TRUE(school.waitInRealTime([&] { return recorder->camera()->state() == Camera::Running; }));
    school.settle();
    const QPointF button = Pupil::middleOf(school.find("按住录制"));
    Debugger::clear();
    school.mouse(QEvent::MouseButtonPress, button);
    recorder->StartRecording(); // changes nothing
    int pictures = 0;
    QObject::connect(recorder->camera(), &Camera::frameChanged, recorder, [&] { ++pictures; });
    ASSERT_TRUE(school.waitInRealTime([&] { return pictures > JPG::FrameSkip; }));
    school.shot("picture-sequence");
    school.mouse(QEvent::MouseButtonRelease, button);

    ASSERT_TRUE(school.waitFor([&] { return !viewer.opened.isEmpty(); }));
    QDir folder(viewer.opened.value(0));
    EXPECT_THAT(Debugger::lines(), testing::ElementsAre(" OnPointerDown ", " StartRecording ",
                                                        "Saved animated jpg image to: " + folder.path().toStdString()));
    EXPECT_EQ(folder.entryList(QDir::Files), QStringList({"0000.jpg", "0001.jpg"}));
    EXPECT_EQ(QImage(folder.filePath("0001.jpg")).size(), QSize(640, 480));
    folder.removeRecursively();
}

TEST(CameraTestPage, SwitchesBetweenTheCameras)
{
    School school;
    Pages::get().open("CameraManager");
    auto *script = school.script<CameraManager>();
    const auto sees = [&](int camera) {
        return school.waitInRealTime(
            [&] { return script->camera()->state() == Camera::Running && script->camera()->index() == camera; });
    };
    ASSERT_TRUE(sees(0));
    EXPECT_TRUE(school.tap("前置摄像头") && sees(1));
    school.shot("camera-test");
    EXPECT_TRUE(school.tap("后置摄像头") && sees(0));
    script->Change("close");
    EXPECT_TRUE(sees(0));
}

TEST(PlaybackTestPage, PausesAndChangesTheSpeed)
{
    School school;
    Pages::get().open("VedioClips");
    auto *script = school.script<VedioClips>();
    const auto reaches = [&](VideoPlayer::State state) {
        return school.waitInRealTime([&] { return script->player()->state() == state; });
    };
    ASSERT_TRUE(reaches(VideoPlayer::Playing));
    EXPECT_FALSE(school.sees("暂停"));
    ASSERT_TRUE(school.tap("video"));
    Debugger::clear();
    for (int i = 0; i < 3; ++i)
        EXPECT_TRUE(school.tap("加速"));
    for (int i = 0; i < 6; ++i)
        EXPECT_TRUE(school.tap("减速"));
    EXPECT_THAT(Debugger::lines(), testing::ElementsAre("1.5", "2", "2.5", "2", "1.5", "1", "0.5", "0", "-0.5"));
    school.shot("playback-test");
    EXPECT_TRUE(school.tap("暂停") && reaches(VideoPlayer::Paused));
    EXPECT_FALSE(school.sees("暂停"));
    EXPECT_TRUE(school.tap("播放") && reaches(VideoPlayer::Playing));
    EXPECT_FALSE(school.sees("播放"));
}

#include "capture_test.moc"
