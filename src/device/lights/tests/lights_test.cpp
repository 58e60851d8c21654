#include "base/Files.h"
#include "device/lights/DragTextChangeColor.h"
#include "device/lights/TColor.h"
#include "device/lights/UiTest.h"
#include "engine/Device.h"
#include "engine/Scenes.h"
#include "shell/EditorPages.h"
#include "shell/SceneSwitch.h"
#include "testing/School.h"

#include <QDir>
#include <gtest/gtest.h>

TEST(ColourFiles, AreReadLeniently)
{
    const QTemporaryDir folder;
    const QString file = folder.filePath("white.txt");
    const std::pair<const char *, std::optional<QColor>> cases[] = {{" 1 \r\n2\r\n3\r\nmore", QColor(1, 2, 3)},
                                                                    {"1\n2\n3", QColor(1, 2, 3)},
                                                                    {"1\n2\n", {}},
                                                                    {"1\n2.5\n3\n", {}},
                                                                    {"1\n256\n3\n", {}}};
    for (const auto &[text, colour] : cases) {
        base::writeFile(file.toStdString(), text);
        EXPECT_EQ(LightColors::read(file), colour) << text;
    }
}

TEST(ColourPicker, GivesEveryColourBackExactly)
{
    SelectColorPanel picker;
    for (QRgb rgb = 0; rgb <= 0xffffff; rgb += 251) {
        picker.SetValueByColor(QColor(rgb));
        ASSERT_EQ(picker.color().rgba(), QColor(rgb).rgba());
    }
}

struct Lights : testing::Test {
    struct Sender : BLE_messge_Manger_LED {
        QByteArrayList sent;
        void SendBytes(const QByteArray &command) override { sent += command; }
    } sender;
    School school;
    SelectColorPanel *picker = nullptr;

    void enter()
    {
        EditorPages::instance->startRoutine(SceneSwitch::enter("LED"));
        ASSERT_TRUE(school.waitFor([] { return Scenes::get().isLoaded("LED") && !SceneSwitch::isBusy(); }));
        school.settle();
        picker = school.script<SelectColorPanel>();
        QObjectList senders{picker, school.script<UiTest>()};
        for (const char *swatch : {"swatch1", "swatch2", "swatch3", "swatch4"})
            senders += school.find(swatch)->parent()->findChild<TColor *>();
        for (QObject *script : senders)
            script->setProperty("sender", QVariant::fromValue<BLE_messge_Manger_LED *>(&sender));
    }
    bool hasLeft()
    {
        return school.waitFor([] { return !Scenes::get().isLoaded("LED") && !SceneSwitch::isBusy(); });
    }
    QColor swatch(LightColors::Target target)
    {
        school.settle();
        return school.find("swatch" + QString::number(target))->property("color").value<QColor>();
    }
    std::string stored(const QString &name) { return base::readFile(school.path("app/" + name).toStdString()).value_or("none"); }
    QPointF on(const char *name, qreal x, qreal y)
    {
        const QQuickItem *item = school.find(name);
        return item->mapToScene({x * item->width(), y * item->height()});
    }
};

TEST_F(Lights, ColoursAreStoredAndShownAgain)
{
    const std::string mark = "\xEF\xBB\xBF";
    Device::get().setLandscape(true);
    ASSERT_NO_FATAL_FAILURE(enter());
    EXPECT_FALSE(Device::get().landscape());
    EXPECT_EQ(swatch(LightColors::White), Qt::white);
    EXPECT_EQ(swatch(LightColors::Foreground), Qt::green);
    EXPECT_FALSE(school.sees("调亮"));

    ASSERT_TRUE(school.tap("背景色") && school.tap("保存") && school.waitFor("颜色已保存"));
    EXPECT_EQ(stored("Background.txt"), mark + "0\n0\n255\n");
    EXPECT_EQ(std::exchange(sender.sent, {}), (QByteArrayList{"LD+B+ON", "LD+BBB+0+0+255", "LD+BBB+0+0+255"}));

    ASSERT_TRUE(school.tap("白键颜色") && school.tap("hue"));
    school.shot("lights-picker");
    school.drag(on("hue", 0.5, 0.5), on("hue", -0.05, 0.5)); // beyond its end: red
    ASSERT_TRUE(school.tap("alpha") && school.tap("保存"));
    EXPECT_EQ(swatch(LightColors::White), Qt::red);
    EXPECT_EQ(stored("white.txt"), mark + "255\n0\n0\n");
    EXPECT_EQ(std::exchange(sender.sent, {}), QByteArrayList{"LD+B+OF"});

    ASSERT_TRUE(school.tap("白键颜色") && school.tap("saturation") && school.tap("取消"));
    EXPECT_EQ(swatch(LightColors::White), Qt::red);
    EXPECT_EQ(stored("white.txt"), mark + "255\n0\n0\n");

    sender.sent.clear();
    ASSERT_TRUE(school.tap("返回") && school.waitFor("确定退出灯光设置") && school.tap("取消"));
    EXPECT_EQ(sender.sent, (QByteArrayList{"LD+B89+R", "LD+B+ON"}));
    school.settle();
    school.back();
    ASSERT_TRUE(school.tap("确定") && hasLeft());
    EXPECT_TRUE(Device::get().landscape());

    ASSERT_NO_FATAL_FAILURE(enter());
    EXPECT_EQ(swatch(LightColors::White), Qt::red);
    school.shot("lights");
}

TEST_F(Lights, ChannelsAreDraggedAndTyped)
{
    ASSERT_NO_FATAL_FAILURE(enter());
    ASSERT_TRUE(school.tap("前景色") && school.tap("alpha"));
    EXPECT_NEAR(picker->color().alphaF(), 0.5, 0.01);
    const QPointF label = on("R", 0.5, 0.5);
    school.drag(label, label + QPointF(200, 0), 3.2); // about a pixel a frame
    EXPECT_EQ(picker->color(), QColor(51, 255, 0));
    EXPECT_TRUE(school.sees("33FF00"));

    ASSERT_TRUE(school.type("inputB", "x"));
    school.script<DragTextChangeColor>()->DownObj(2, 0);
    school.script<DragTextChangeColor>()->DragObj(2, 500);
    EXPECT_EQ(picker->color(), QColor(51, 255, 0));
    school.key(Qt::Key_Return);

    ASSERT_TRUE(school.type("inputB", ".4") && school.tap("保存"));
    EXPECT_EQ(swatch(LightColors::Foreground), QColor(51, 255, 102));
    EXPECT_EQ(sender.sent.last(), "LD+BNA+51+255+102");
}

TEST_F(Lights, AFileThatCannotBeWrittenIsReported)
{
    ASSERT_NO_FATAL_FAILURE(enter());
    QDir().mkpath(school.path("app/black.txt"));
    ASSERT_TRUE(school.tap("黑键颜色") && school.tap("保存") && school.waitFor("颜色保存失败，请重试") && school.tap("知道了"));
    ASSERT_TRUE(school.tap("取消"));
    EXPECT_EQ(swatch(LightColors::Black), Qt::white);
}
