#include "account/SeverLoad.h"
#include "device/communicationManger.h"
#include "engine/Device.h"
#include "engine/Scenes.h"
#include "lists/DataSoureSeach.h"
#include "shell/EditorPages.h"
#include "shell/FisetPageDatas.h"
#include "shell/MusicSelect.h"
#include "shell/SceneSwitch.h"
#include "shell/guide/Guide.h"
#include "social/MessData.h"
#include "testing/TestStage.h"
#include "works/CreatRank.h"
#include "works/SqureData.h"
#include "works/player/PlayViode.h"
#include "works/player/Playing.h"

#include <QDir>
#include <QFile>
#include <QTemporaryDir>
#include <gtest/gtest.h>

#include <thread>

struct HomeTest : testing::Test {
    TestStage stage;
    QTemporaryDir folder;
    MusicSelect *home = nullptr;
    EditorPages *pages = nullptr;

    HomeTest()
    {
        Device::get().setScreen({1242, 2688});
        Device::get().setDataFolder(folder.path());
        SeverLoad::User user;
        user.Telephone = "13800001234";
        SeverLoad::setUser(user);
        Scenes::get().define(SceneSwitch::MainScene, QUrl("qrc:/qml/Shell/HomeScene.qml"));
        open();
    }
    void open()
    {
        bool there = false;
        QObject::connect(Scenes::get().load(SceneSwitch::MainScene), &SceneLoad::activated, [&] { there = true; });
        stage.waitFor([&] { return there; });
        pages = EditorPages::instance;
        home = find<MusicSelect>();
        stage.frame();
    }
    template <class T> T *find() { return Scenes::get().find(SceneSwitch::MainScene)->findChild<T *>(); }
    bool shows(const char *page) { return pages->shown().contains(QLatin1String(page)); }
    bool parked() { return !shows("Bluetooth"); }
};

TEST_F(HomeTest, WhereEveryOperationLeads)
{
    struct Case {
        const char *operation;
        int tab;
        const char *bigPage, *subPage, *label;
        int sum, pagenum;
        bool parked;
    };
    // In this order: each starts where the one before has ended.
    const Case cases[] = {
        {"MessagePage", 3, "MessPage", "", "", 0, 0, true},
        {"ZhiboPage", 2, "ZhiboPage", "", "", 0, 0, false},
        {"SetClick", 7, "Set", "", "", 0, 0, true},
        {"SquarePage", 1, "SquarePage", "", "", 0, 0, false},
        {"MusicPage", 0, "Musics", "", "", 0, 0, false},
        {"ShowAllPop", 0, "Musics", "PopMove", "MusicTagpop", 3, 0, false},
        {"ShowAllPop", 0, "Musics", "PopMove", "MusicTagpop", 3, 3, false},
        {"ShowAllClassical", 0, "Musics", "PopMove", "MusicTagclass", 4, 3, false},
        {"ShowAllFilm", 0, "Musics", "PopMove", "MusicTagfilm", 5, 4, false},
        {"ShowPopular", 0, "Musics", "PopMove", "", 6, 5, false},
        {"ShowAllGames", 0, "Musics", "PopMove", "MusicTaggame", 7, 6, false},
        {"ShowAllAsianPop", 0, "Musics", "PopMove", "MusicTagasgain", 8, 7, false},
        {"jichuzhishiClick", 0, "Musics", "jiaochengChild", "MusicTag", 9, 7, false},
        {"ShowAllAutoPlay", 0, "Musics", "PopMove", "MusicTagauto", 12, 9, false},
        {"wodeyuequClick", 0, "Musics", "wodeyuequChild", "MusicTagcollect", 1, 2, false},
        {"yuquALLClick", 0, "Musics", "yuepuChild", "MusicTagall", 0, 1, false},
        {"sousuoClick", 0, "Musics", "sousuoChild", "MusicTagall", 2, 0, true},
        {"SquarePage", 1, "SquarePage", "", "MusicTagall", 2, 0, false},
        {"MusicPage", 0, "Musics", "sousuoChild", "MusicTagall", 2, 0, true}, // the search is still open
        {"closeSubPage", 0, "Musics", "", "MusicTagall", 0, 0, false},
        {"CreateCentronClick", 2, "Musics", "CreationCetren", "MusicTagall", 13, 0, true},
        {"closeSubPage", 0, "Musics", "", "MusicTagall", 13, 0, false},
        {"PersonScene", 0, "Musics", "PerSonCen", "MusicTagall", 13, 0, true},
    };
    for (auto &c : cases) {
        SCOPED_TRACE(c.operation);
        ASSERT_TRUE(QMetaObject::invokeMethod(home, c.operation));
        EXPECT_EQ(home->tab(), c.tab);
        EXPECT_EQ(home->bigPage(), c.bigPage);
        EXPECT_EQ(home->subPage(), c.subPage);
        EXPECT_EQ(home->label(), c.label);
        EXPECT_EQ(home->sum, c.sum);
        EXPECT_EQ(MusicSelect::pagenum, c.pagenum);
        EXPECT_EQ(parked(), c.parked);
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
    home->MusicPage();

    home->LeftButton(5);
    EXPECT_EQ(home->tab(), 5);
    home->LeftButton(9);
    EXPECT_EQ(home->tab(), 5);
    EXPECT_EQ(home->bigPage(), "Musics");
}

TEST_F(HomeTest, FirstFrameAndRequestsOfOthers)
{
    EXPECT_EQ(home->bigPage(), "SquarePage");
    EXPECT_FALSE(home->property("Guid").toBool());
    EXPECT_TRUE(QDir(folder.path() + "/13800001234/MusicComment").exists());

    home->MessagePage();
    MessData::ReturnFistPage = true;
    stage.frame();
    EXPECT_EQ(home->bigPage(), "SquarePage");

    // The permissions are asked for two seconds after a first run has got here.
    auto asked = [] {
        auto lines = Debugger::lines();
        return std::any_of(lines.begin(), lines.end(), [](auto &line) { return line.find("Microphone 权限允许") != line.npos; });
    };
    Debugger::collect(true);
    Debugger::clear();
    MusicSelect::once = true;
    stage.run(1.9);
    EXPECT_FALSE(asked());
    stage.run(0.2);
    EXPECT_TRUE(asked());

    // Another user's main scene knows nothing of this one.
    home->sousuoClick();
    SqureData::SqureDataSousuo = true;
    EditorPages::BleSing = 1;
    open();
    EXPECT_EQ(home->bigPage(), "SquarePage");
    EXPECT_FALSE(parked());
    EXPECT_FALSE(MusicSelect::IsSousuo);
    EXPECT_EQ(EditorPages::BleSing, 0);
}

TEST_F(HomeTest, EarlierSearches)
{
    QDir(SeverLoad::LocalAllPaths).mkpath("MusicSeach/old");
    for (auto *name : {"/MusicSeach/月光.txt", "/MusicSeach/old/a%2Fb.txt"})
        QFile(SeverLoad::LocalAllPaths + name).open(QIODevice::WriteOnly);
    home->sousuoClick();
    QStringList titles;
    for (auto &row : DataSoureSeach::SeachData)
        titles += row.MusicTitle;
    titles.sort();
    EXPECT_EQ(titles, QStringList({"a/b", "月光"}));
}

TEST_F(HomeTest, Prompts)
{
    pages->OnProtmptPageShow("一");
    std::thread([this] { pages->OnProtmptPageShow("二"); }).join();
    EXPECT_EQ(pages->prompt(), "一");
    stage.frame();
    EXPECT_EQ(pages->prompt(), "二");
    EXPECT_TRUE(shows("ProtmptPage"));
    stage.run(0.5);
    stage.tap({621, 1400}); // its button
    EXPECT_FALSE(shows("ProtmptPage"));

    SceneSwitch::failed.raise(SceneSwitch::FailedText);
    stage.frame();
    EXPECT_TRUE(shows("ProtmptPage"));
    EXPECT_EQ(pages->prompt(), SceneSwitch::FailedText);

    // The end of an earlier piano prompt doesn't take the next one away.
    pages->OnBlePromptBoxPageShow("钢琴已连接");
    pages->OnBlePromptBoxPageHide();
    stage.run(1);
    pages->OnBlePromptBoxPageShow("钢琴已断开");
    stage.run(1);
    EXPECT_TRUE(shows("BlePromptBox"));
    pages->OnBlePromptBoxPageHide();
    stage.run(1.6);
    EXPECT_FALSE(shows("BlePromptBox"));

    // Asked for while the main scene goes.
    std::thread([this] { pages->OnProtmptPageShow("三"); }).join();
    Scenes::get().unload(SceneSwitch::MainScene);
    stage.frame();
    EXPECT_EQ(EditorPages::instance, nullptr);
}

TEST_F(HomeTest, PianoComesAndGoes)
{
    struct Player : PlayViode {
        int pauses = 0;
        Player() { LocalObject = this; }
        ~Player() override { LocalObject = nullptr; }
        void OnPlayOrPause() override { pauses += std::exchange(IsPlayOrPause, !IsPlayOrPause); }
    } player;
    auto say = [](const char *text) { communicationManger::prompTmessage_event.raise(text); };

    CreatRank::speed = 100;
    say("钢琴已连接");
    EXPECT_EQ(CreatRank::speed, 100);
    EXPECT_EQ(player.pauses, 0);
    SceneSwitch::returned.raise(); // listens once all the same
    stage.frame();
    say("钢琴已断开");
    say("钢琴已断开");
    EXPECT_EQ(CreatRank::speed, 0);
    EXPECT_FALSE(Playing::isPlaying); // nothing was loaded, and a lost piano loads nothing

    pages->CreatePageShow(true);
    say("钢琴已连接");
    say("别的");
    EXPECT_EQ(player.pauses, 1);
    pages->Remove_event();
    say("钢琴已连接");
    EXPECT_EQ(player.pauses, 1);
}

TEST_F(HomeTest, GuideAfterARegistration)
{
    SeverLoad::isGuid = true;
    open();
    EXPECT_FALSE(SeverLoad::isGuid);
    auto *guide = find<Guide>();
    stage.run(1);
    ASSERT_EQ(guide->step(), 0);
    guide->next();
    stage.run(1);

    const QPointF library(153, 2600), live(621, 2600);
    stage.tap(live);
    EXPECT_EQ(home->bigPage(), "SquarePage");
    EXPECT_EQ(guide->step(), 1);
    int changes = 0;
    QObject::connect(home, &MusicSelect::changed, [&] { ++changes; });
    stage.tap(library);
    EXPECT_EQ(home->bigPage(), "Musics");
    EXPECT_EQ(guide->step(), 2);
    const int once = std::exchange(changes, 0);
    home->MusicPage();
    EXPECT_EQ(once, changes);

    // Past steps that aren't there, and out
    guide->setProperty("steps", QVariant::fromValue(QList<int>{1, 16}));
    guide->OnTenClicks();
    EXPECT_EQ(guide->step(), 16);
    EXPECT_TRUE(guide->isLast());
    guide->next();
    EXPECT_FALSE(home->property("Guid").toBool());
    stage.frame();
    stage.tap(live);
    EXPECT_EQ(home->bigPage(), "ZhiboPage");
}

TEST_F(HomeTest, Shortcuts)
{
    auto *shortcuts = find<FisetPageDatas>();
    QStringList notices;
    QObject::connect(shortcuts, &FisetPageDatas::creatMistakeMessgeBox, [&](const QString &text) { notices += text; });
    for (auto *operation : {"OnRecommend", "OnRankingList", "OnCourseClick", "OnGameClick"})
        QMetaObject::invokeMethod(shortcuts, operation);
    EXPECT_EQ(notices, QStringList(4, "该功能还未开放"));
    EXPECT_FALSE(parked());

    shortcuts->OnYunClick();
    stage.run(0.5);
    EXPECT_TRUE(parked());
    stage.key(Qt::Key_Escape);
    stage.run(0.5);
    EXPECT_FALSE(parked());
}
