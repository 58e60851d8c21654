#include "account/SeverLoad.h"
#include "device/communicationManger.h"
#include "engine/Pages.h"
#include "engine/Scenes.h"
#include "engine/Texts.h"
#include "shell/EditorPages.h"
#include "shell/MusicSelect.h"
#include "shell/SceneSwitch.h"
#include "social/conversations/MessData.h"
#include "testing/School.h"
#include "works/player/PlayViode.h"
#include "works/player/Playing.h"
#include "works/square/CreatRank.h"

#include <gtest/gtest.h>

#include <thread>

struct HomeTest : testing::Test {
    School school;
    MusicSelect *home = EditorPages::BG;
    EditorPages *pages = EditorPages::instance;

    bool showsPianoButton() { return school.sees("pianoButton"); }
};

TEST_F(HomeTest, WhereEveryOperationLeads)
{
    // In this order: each starts where the one before has ended.
    const struct {
        const char *operation; // none: the back key
        int tab;
        QStringList pages;
        bool pianoButton;
    } cases[] = {
        {"MessagePage", 3, {"MessPage"}, false},
        {"ZhiboPage", 2, {"ZhiboPage"}, true},
        {"SetClick", 7, {"Set"}, false},
        {"SquarePage", 1, {"SquarePage"}, true},
        {"CreateCentronClick", 1, {"SquarePage", "CreationCetren"}, false},
        {nullptr, 1, {"SquarePage"}, true},
        {"PersonScene", 1, {"SquarePage", "PerSonCen"}, false},
        {"MusicPage", 0, {"Musics"}, true},
        {"SquarePage", 1, {"SquarePage", "PerSonCen"}, false}, // it has waited
    };
    for (auto &c : cases) {
        SCOPED_TRACE(&c - cases);
        if (c.operation)
            ASSERT_TRUE(QMetaObject::invokeMethod(home, c.operation));
        else
            school.back();
        school.frame();
        EXPECT_EQ(home->tab(), c.tab);
        EXPECT_EQ(Pages::get().shown(), c.pages);
        EXPECT_TRUE(school.waitFor([&] { return showsPianoButton() == c.pianoButton; }));
    }

    // The piano button's look
    EditorPages::BleSing = 1;
    home->MusicPage();
    EXPECT_EQ(pages->buttonLook(), EditorPages::SongLook);
    EditorPages::BleNum = 1;
    home->MusicPage();
    EXPECT_EQ(pages->buttonLook(), EditorPages::VideoLook);
    home->ZhiboPage();
    EXPECT_EQ(pages->buttonLook(), EditorPages::HomeLook);
    pages->OnBluetoothShow();
    EXPECT_FALSE(showsPianoButton());
    home->MusicPage();
    EXPECT_TRUE(showsPianoButton()) << "it was parked for another page";

    home->LeftButton(5);
    EXPECT_EQ(home->tab(), 5);
    home->LeftButton(9);
    EXPECT_EQ(home->tab(), 5);
    EXPECT_EQ(Pages::get().tab(), "Musics");
}

TEST_F(HomeTest, FirstFrameAndRequestsOfOthers)
{
    EXPECT_EQ(Pages::get().shown(), QStringList("SquarePage"));
    home->MessagePage();
    MessData::ReturnFistPage = true;
    school.frame();
    EXPECT_EQ(Pages::get().tab(), "SquarePage");

    // The permissions are asked for two seconds after a first run has got here.
    auto asked = [] {
        auto lines = Debugger::lines();
        return std::any_of(lines.begin(), lines.end(), [](auto &line) { return line.find("Microphone 权限允许") != line.npos; });
    };
    Debugger::clear();
    MusicSelect::once = true;
    school.run(1.9);
    EXPECT_FALSE(asked());
    school.run(0.2);
    EXPECT_TRUE(asked());
}

TEST_F(HomeTest, NothingOfOneUserReachesTheNext)
{
    expectLog("user change: broken");
    auto broken = SeverLoad::userChanged.subscribe([] { throw std::runtime_error("broken"); });
    bool told = false;
    auto later = SeverLoad::userChanged.subscribe([&] { told = MusicSelect::Menus->isEmpty(); });
    MusicSelect::Menus->append(Menu{});
    EditorPages::BleSing = 1;
    pages->OnProtmptPageShow("一");

    SeverLoad::logOut();
    ASSERT_TRUE(school.waitFor("同意"));
    EXPECT_TRUE(told);
    EXPECT_EQ(*EditorPages::BleSing, 0);
    EXPECT_EQ(pages->shown(), QStringList());
    EXPECT_EQ(Pages::get().shown(), QStringList());
}

TEST_F(HomeTest, ALogOutEndsAPracticeSceneThatIsStillOpening)
{
    for (int times = 0; times < 5; ++times) {
        school.script<MusicSelect>()->startRoutine(SceneSwitch::enter("game4"));
        school.run(0.1);
        SeverLoad::logOut();
        ASSERT_TRUE(school.waitFor([] { return Scenes::get().loaded() == QStringList(SeverLoad::SceneName); }));
        school.restartApp();
    }
}

TEST_F(HomeTest, Prompts)
{
    pages->OnProtmptPageShow("一");
    std::thread([this] { pages->OnProtmptPageShow("二"); }).join();
    EXPECT_EQ(pages->prompt(), "一");
    school.frame();
    EXPECT_TRUE(school.sees("二"));
    ASSERT_TRUE(school.tap("知道了"));
    EXPECT_FALSE(school.sees("二"));

    // Over a paused sub-scene too. Back closes them.
    Scenes::get().loadOnTop("Gallery");
    ASSERT_TRUE(school.waitFor([] { return Scenes::get().isLoaded("Gallery"); }));
    Scenes::get().setShown(SceneSwitch::MainScene, false);
    FrameClock::get().setTimeScale(0);
    SceneSwitch::failed.raise(Texts::LoadFailedPrompt);
    ASSERT_TRUE(school.waitFor(Texts::LoadFailedPrompt));
    school.back();
    EXPECT_FALSE(school.sees(Texts::LoadFailedPrompt));

    // The end of an earlier piano prompt doesn't take the next one away.
    pages->OnBlePromptBoxPageShow("钢琴已连接");
    pages->OnBlePromptBoxPageHide();
    school.run(1);
    pages->OnBlePromptBoxPageShow("钢琴已断开");
    school.run(1);
    EXPECT_TRUE(school.sees("钢琴已断开"));
    pages->OnBlePromptBoxPageHide();
    school.run(1.6);
    EXPECT_FALSE(school.sees("钢琴已断开"));
}

TEST_F(HomeTest, PianoComesAndGoes)
{
    auto say = [](const char *text) { communicationManger::prompTmessage_event.raise(text); };

    CreatRank::speed = 100;
    say("钢琴已连接");
    EXPECT_EQ(CreatRank::speed, 100);
    SceneSwitch::returned.raise(); // listens once all the same
    school.frame();
    say("钢琴已断开");
    say("钢琴已断开");
    EXPECT_EQ(CreatRank::speed, 0);
    EXPECT_FALSE(Playing::isPlaying); // nothing was loaded, and a lost piano loads nothing

    PlayViode::Once = 1; // the work player hears of it too
    say("别的");
    EXPECT_EQ(*PlayViode::Once, 1);
    say("钢琴已连接");
    EXPECT_EQ(*PlayViode::Once, 0);
    PlayViode::Once = 1;
    pages->Remove_event();
    say("钢琴已连接");
    EXPECT_EQ(*PlayViode::Once, 1);
}

TEST_F(HomeTest, Shortcuts)
{
    for (auto *shortcut : {"推荐", "排行榜", "课程"}) {
        ASSERT_TRUE(school.tap(shortcut));
        EXPECT_TRUE(school.waitFor(Texts::NotOpenYet));
        school.run(0.8);
        EXPECT_FALSE(school.sees(Texts::NotOpenYet));
    }
    ASSERT_TRUE(school.tap("云培训"));
    school.run(0.5);
    EXPECT_FALSE(showsPianoButton());
    EXPECT_FALSE(school.sees("首页")) << "what is covered is hidden";
    school.back();
    EXPECT_TRUE(showsPianoButton());
}

TEST_F(HomeTest, SharedPagesExist)
{
    const QStringList withoutPage{"OnBluetoothShow", "Show", "MessShow", "studioShow", "ImageShow", "WindownsWorksPageShow"};
    QStringList opened;
    QObject::connect(&Pages::get(), &Pages::opened, home, [&](const QString &page) { opened += page; });
    const QMetaObject &type = EditorPages::staticMetaObject;
    for (int i = type.methodOffset(); i < type.methodCount(); ++i) {
        const QMetaMethod operation = type.method(i);
        const QByteArray name = operation.name();
        const bool shows = name.contains("Show") || name == "shows";
        if (!shows || operation.parameterTypes().contains("QString") || withoutPage.contains(name))
            continue;
        opened.clear();
        if (operation.parameterCount() == 0)
            operation.invoke(pages);
        else
            operation.invoke(pages, Q_ARG(bool, true));
        EXPECT_EQ(opened.size(), 1) << name.constData();
    }
}
