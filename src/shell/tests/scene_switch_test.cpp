#include "shell/SceneSwitch.h"

#include "engine/Device.h"
#include "engine/Scenes.h"
#include "practice/mole/WAMStartUI.h"
#include "practice/staff/UIManger.h"
#include "practice/staff/game4Manger.h"
#include "shell/PassSures.h"
#include "shell/ScreenFaderInOut.h"
#include "testing/TestStage.h"

#include <QFile>
#include <QTemporaryDir>
#include <gtest/gtest.h>

struct SceneSwitchTest : testing::Test {
    TestStage stage;
    QTemporaryDir folder;
    Scenes &scenes = Scenes::get();
    const QMap<QString, QUrl> realFiles = Scenes::defined();
    SceneScript sender, subScene;
    QStringList prompts;
    int returns = 0;
    base::Subscription failed = SceneSwitch::failed.subscribe([this](QString text) { prompts += text; });
    base::Subscription returned = SceneSwitch::returned.subscribe([this] { ++returns; });

    SceneSwitchTest()
    {
        sender.setAlwaysTicks(true);
        subScene.setAlwaysTicks(true);
        Device::get().setLandscape(false);
        FrameClock::get().setTimeScale(1);
        for (auto name : {"Z-SampleScene", "WAM", "game4", "LED"})
            define(name, "Scene {}");
        define("game3", "Scene { NoSuchThing {} }");
        scenes.load(SceneSwitch::MainScene);
        stage.waitFor([&] { return scenes.isLoaded(SceneSwitch::MainScene); });
    }
    ~SceneSwitchTest() override
    {
        for (auto it = realFiles.begin(); it != realFiles.end(); ++it)
            scenes.define(it.key(), it.value());
    }
    void define(const QString &name, const QByteArray &body)
    {
        QFile file(folder.filePath(name + ".qml"));
        file.open(QIODevice::WriteOnly);
        file.write("import QtQuick\nimport Engine\n" + body);
        scenes.define(name, QUrl::fromLocalFile(file.fileName()));
    }
    bool comes(const std::function<bool()> &isSo) { return stage.waitFor(isSo, 0.016); }
    void enter(const QString &name) { sender.startRoutine(SceneSwitch::enter(name)); }
    void leave(bool *flag) { subScene.startRoutine(SceneSwitch::leave(flag)); }
    bool covered() { return scenes.isLoaded(SceneSwitch::Overlay); }
    bool mainShown() { return scenes.find(SceneSwitch::MainScene)->isVisible(); }
    bool only(const QString &name) { return scenes.loaded() == QStringList({SceneSwitch::MainScene, name}); }
    bool home() { return scenes.loaded() == QStringList(SceneSwitch::MainScene) && mainShown(); }
};

TEST_F(SceneSwitchTest, ThereAndBackAgainWhileTimeStands)
{
    enter("WAM");
    enter("LED"); // a second tap
    EXPECT_TRUE(PassSures::isLoading);
    ASSERT_TRUE(comes([&] { return covered() && !mainShown(); }));
    enter("LED"); // another sender, without the guard
    ASSERT_TRUE(comes([&] { return only("WAM"); }));
    EXPECT_FALSE(mainShown());
    EXPECT_FALSE(PassSures::isLoading);
    EXPECT_TRUE(Device::get().fullScreen());

    FrameClock::get().setTimeScale(0);
    leave(&WAMStartUI::IsReturnScreenFaderInMouse);
    ASSERT_TRUE(comes([&] { return covered() && !scenes.isLoaded("WAM"); }));
    stage.run(2.9);
    EXPECT_FALSE(mainShown());
    stage.run(0.2);
    EXPECT_TRUE(home());
    EXPECT_TRUE(Device::get().fullScreen()); // this one leaves it as it is
    EXPECT_EQ(FrameClock::get().timeScale(), 1);
    EXPECT_EQ(returns, 1);
    EXPECT_TRUE(prompts.isEmpty());
}

TEST_F(SceneSwitchTest, PlayScreenIsCoveredUntilItsStaffIsReady)
{
    enter("game4");
    ASSERT_TRUE(comes([&] { return scenes.isLoaded("game4"); }));
    stage.run(5);
    EXPECT_TRUE(covered());
    game4Manger::isLoadOver = true;
    game4Manger::isLoadOver = false;
    stage.run(0.05);
    EXPECT_TRUE(only("game4"));

    // A flag that comes late is still seen.
    scenes.loadOnTop(SceneSwitch::Overlay);
    ASSERT_TRUE(comes([&] { return covered(); }));
    stage.run(3);
    leave(&UIManger::IsReturnScreenFaderInOutShuPing);
    stage.run(3.5);
    EXPECT_TRUE(home());
    EXPECT_FALSE(Device::get().fullScreen());
}

TEST_F(SceneSwitchTest, FailureBringsTheMainSceneBack)
{
    expectLog("scene game3");
    sender.startRoutine(SceneSwitch::enter("game3", [] { Device::get().setLandscape(true); }));
    ASSERT_TRUE(comes([&] { return !prompts.isEmpty(); }));
    EXPECT_TRUE(home());
    EXPECT_FALSE(Device::get().landscape());
    EXPECT_EQ(prompts, QStringList("加载失败，请重试"));

    // A play screen that never gets ready ends the same way.
    enter("game4");
    ASSERT_TRUE(comes([&] { return scenes.isLoaded("game4"); }));
    stage.run(31);
    EXPECT_TRUE(home());
    EXPECT_EQ(prompts.size(), 2);
}

TEST_F(SceneSwitchTest, OverlayGoesWhenItsSenderHasGone)
{
    auto page = std::make_unique<SceneScript>();
    page->setAlwaysTicks(true);
    stage.frame();
    page->startRoutine(SceneSwitch::enter("WAM"));
    page.reset();
    EXPECT_FALSE(PassSures::isLoading);
    ASSERT_TRUE(comes([&] { return covered(); }));
    stage.run(11);
    EXPECT_TRUE(home());
}

TEST_F(SceneSwitchTest, BehindTheCallersOwnBar)
{
    double progress = 0;
    sender.startRoutine(SceneSwitch::enterBehind("LED", [&](double value) { progress = value; }, {}));
    enter("WAM");
    ASSERT_TRUE(comes([&] { return only("LED") && !mainShown(); }));
    EXPECT_EQ(progress, 1);
    EXPECT_FALSE(covered());
}

TEST_F(SceneSwitchTest, BehindAnOverlayThatGoesWithTheSwitch)
{
    define("ProcessAnimationShuPing", "Scene {}");
    scenes.loadOnTop("ProcessAnimationShuPing");
    ASSERT_TRUE(comes([&] { return scenes.isLoaded("ProcessAnimationShuPing"); }));
    sender.startRoutine(ScreenFaderInOut::LoadingSceneShuPing("LED"));
    ASSERT_TRUE(comes([&] { return only("LED") && !mainShown(); }));
    EXPECT_FALSE(Device::get().fullScreen());
}
