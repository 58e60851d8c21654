#include "SongSchool.h"
#include "library/catalogue/tests/Library.h"
#include "practice/staff/tests/MusicStand.h"
#include "works/player/Playing.h"

// The first song of the list is 小星星: C C G G, which are keys 40 and 47.
static void listenToFirstSong(SongSchool &school)
{
    HeardKeys heard(school.piano());
    ASSERT_TRUE(school.tap("试听", true));
    auto melody = [&] {
        std::vector<int> keys;
        for (const auto &played : heard.keys())
            if (played.key >= 40 && played.key <= 88 && played.force > 0 && keys.size() < 4)
                keys.push_back(played.key);
        return keys;
    };
    ASSERT_TRUE(school.waitInRealTime([&] { return melody().size() == 4; }));
    EXPECT_EQ(melody(), std::vector({40, 40, 47, 47}));
    EXPECT_EQ(Playing::LocalObject->title(), "小星星");
    school.shot("road-listening");
    ASSERT_TRUE(school.tap("关闭"));
}

TEST(SongRoad, FindOpenAndHearASongAndAgainWithoutTheServer)
{
    SongSchool school;
    school.connectPiano();
    ASSERT_TRUE(library_tests::openLibrary(school));

    ASSERT_TRUE(school.tap("想弹哪一首？"));
    ASSERT_TRUE(school.type("输入曲名", "小星"));
    ASSERT_TRUE(school.tap("搜索"));
    ASSERT_TRUE(school.tap("小星星"));
    ASSERT_TRUE(school.tap("下 载 曲 谱"));
    ASSERT_TRUE(school.waitFor("下载成功") && school.tap("知道了"));
    ASSERT_TRUE(school.tap("收藏"));
    ASSERT_TRUE(school.tap("评论"));
    ASSERT_TRUE(school.type("说点什么（不能有空格）", "我的第一首曲子"));
    ASSERT_TRUE(school.tap("发送"));
    ASSERT_TRUE(school.waitFor("评论 1"));
    for (const char *page : {"comments", "song", "search"}) {
        SCOPED_TRACE(page);
        school.settle();
        school.back();
    }
    ASSERT_TRUE(school.waitFor("firstSong"));
    EXPECT_EQ(school.related(2, 20), QList{school.Twinkle});
    ASSERT_NO_FATAL_FAILURE(listenToFirstSong(school));

    expectLog(".*");
    school.losePiano();
    school.stopServer();
    school.restartApp();
    school.connectPiano();
    ASSERT_TRUE(library_tests::openLibrary(school));
    ASSERT_TRUE(school.tap("firstSong"));
    for (const char *words : {"开 始 练 习", "已收藏", "我的第一首曲子"})
        EXPECT_TRUE(school.waitFor(words)) << words;
    ASSERT_TRUE(school.tap("返回"));
    listenToFirstSong(school);
}

TEST(SongRoad, PractiseASongAndComeBackToItsNewGrade)
{
    MusicStand stand;
    stand.connectPiano();
    ASSERT_TRUE(library_tests::openLibrary(stand));
    for (const char *words : {"firstSong", "下 载 曲 谱", "知道了", "开 始 练 习", "ziyou", "开始"})
        ASSERT_TRUE(stand.tap(words)) << words;
    ASSERT_TRUE(stand.waitFor([] { return UIManger::LocalObject && !SceneSwitch::isBusy(); }));
    ASSERT_TRUE(stand.waitForKeys());
    stand.perform(flawless(stand.chart(), 90));
    ASSERT_TRUE(stand.tap("保存成绩") && stand.waitFor("保存成功"));
    const int grade = stand.ui().result()->total();

    stand.back();
    ASSERT_TRUE(stand.waitFor(QString("%1分").arg(grade)));
    ASSERT_TRUE(stand.waitFor([] { return !SceneSwitch::isBusy(); }));
    EXPECT_FALSE(Device::get().landscape());
    EXPECT_TRUE(stand.sees("1分钟"));
    EXPECT_TRUE(stand.sees("开 始 练 习"));
    EXPECT_TRUE(stand.waitFor([&] { return !stand.sees("还没有人上榜，来弹第一遍吧\n专业模式的成绩保存后才会上榜"); }))
        << "the pupil leads the ranking";
    stand.shot("road-grade");
    stand.back();
    EXPECT_TRUE(stand.waitFor("firstSong"));
}
