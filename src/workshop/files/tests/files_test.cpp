#include "engine/Pages.h"
#include "testing/School.h"
#include "testing/TestGallery.h"

#include <QDesktopServices>

#include <gtest/gtest.h>

class SystemViewer : public QObject {
    Q_OBJECT
public:
    SystemViewer() { QDesktopServices::setUrlHandler("file", this, "open"); }
    ~SystemViewer() override { QDesktopServices::unsetUrlHandler("file"); }
    Q_INVOKABLE void open(const QUrl &url) { opened += url.toLocalFile(); }
    QStringList opened;
};

TEST(FileTestPage, ShowsAPictureAndSaysWhyAnotherFileIsNone)
{
    TestGallery gallery;
    const QString picture = gallery.addPicture("a.png"), text = gallery.addFile("b.txt", "do re mi");
    School school;
    SystemViewer viewer;
    Pages::get().open("Test");
    ASSERT_TRUE(school.waitFor("拥有"));

    ASSERT_TRUE(school.tap("打开文件") && school.tap("a.png") && school.waitFor(picture));
    school.settle();
    EXPECT_TRUE(school.find("chosenPicture")->property("ready").toBool());

    ASSERT_TRUE(school.tap("打开文件") && school.tap("b.txt"));
    EXPECT_TRUE(school.waitFor([&] { return school.texts().filter("出现异常").value(0).endsWith("  \n " + text); }));
    EXPECT_EQ(viewer.opened, QStringList({picture, text}));
    school.settle();
    school.shot("file-test");
}

#include "files_test.moc"
