// A work's whole road: one user records and publishes it, and another's piano plays it.
#include "engine/Pages.h"
#include "webapi/HttpApi.h"
#include "works/editor/tests/Studio.h"
#include "works/player/PlayViode.h"

#include <gtest/gtest.h>

#include <mutex>

using QK::WebAPI::Client::HttpApi;

namespace {
struct WorksRoad : testing::Test {
    static constexpr int FirstKey = 40, KeyCount = 7;
    static constexpr const char *Author = "13800000003", *Viewer = "13800000004";
    Studio school;
    std::map<int, double> struckAtMs; // by key: the place in the video

    void signIn(const QString &telephone)
    {
        SeverLoad::setUser(HttpApi::Login({.Password = "piano123", .Telephone = telephone}).value().PAUser.value());
        school.settle();
    }
    void pass(int milliseconds)
    {
        school.waitInRealTime([] { return false; }, milliseconds);
    }
    void tapAll(const QStringList &path)
    {
        for (const QString &words : path)
            ASSERT_TRUE(school.tap(words)) << words.toStdString() << " in " << school.texts().join(u'|').toStdString();
    }

    void record()
    {
        Pages::get().open("RecordVideoWorks");
        ASSERT_TRUE(school.tap("开始创作") && school.isInEditor());
        ASSERT_TRUE(school.tap("带视频录制") && school.startTake());
        ASSERT_TRUE(school.waitInRealTime([] { return StartVideo::Clock.hasStarted(); }));
        for (int key = FirstKey; key < FirstKey + KeyCount; ++key) {
            pass(300);
            struckAtMs[key] = StartVideo::Clock.msAt(capture::now());
            school.piano().press(key, 200);
            pass(100);
            school.piano().press(key, 0);
        }
        pass(600);
        ASSERT_TRUE(school.save());
        school.back();
    }
    void publish()
    {
        Pages::get().open("CreationCetren");
        ASSERT_NO_FATAL_FAILURE(tapAll({"草稿", "发布或删除", "发布到广场"}));
        ASSERT_TRUE(school.type("给作品起个名字", "第一首"));
        ASSERT_NO_FATAL_FAILURE(tapAll({"话题", "# 即兴演奏", "完成", "提交审核", "知道了"}));
        ASSERT_TRUE(school.server().command("approve " + school.serverSaid("review").section(' ', 0, 0)));
        Pages::get().close("CreationCetren");
    }
    // Opens the work by its title and watches it to its end. A busy machine is late now and then: the median counts.
    void watchWithPiano()
    {
        std::mutex mutex;
        std::map<int, capture::Time> soundedAt;
        const auto listening = school.piano().Plays.subscribe([&](const peers::PianoPeer::Play &key) {
            const std::lock_guard lock(mutex);
            soundedAt[key.key] = capture::now();
        });
        ASSERT_TRUE(school.tap("第一首"));
        WorkPlayback *playback = PlayViode::LocalObject->playback();
        std::map<int, double> lateMs;
        ASSERT_TRUE(school.waitInRealTime([&] {
            const std::lock_guard lock(mutex);
            if (const auto videoSeconds = playback->video()->movingSeconds())
                for (const auto &[key, time] : soundedAt) {
                    const std::chrono::duration<double, std::milli> ago = capture::now() - time;
                    lateMs.try_emplace(key, 1000 * *videoSeconds - ago.count() - struckAtMs.at(key));
                }
            return playback->phase() == WorkPlayback::Ended;
        }));
        QList<double> distancesMs;
        for (const auto &[key, late] : lateMs)
            distancesMs += std::abs(late);
        std::ranges::sort(distancesMs);
        ASSERT_GE(distancesMs.size(), KeyCount - 2);
        EXPECT_LT(distancesMs[distancesMs.size() / 2], 50);
        RecordProperty("worstKeyMs", qRound(distancesMs.last()));
    }
};
}

TEST_F(WorksRoad, FromOnePianoToAnother)
{
    school.connectPiano();
    ASSERT_NO_FATAL_FAILURE(record());
    ASSERT_NO_FATAL_FAILURE(publish());

    school.losePiano();
    signIn(Viewer);
    school.connectPiano();
    ASSERT_NO_FATAL_FAILURE(tapAll({"首页", "搜索大家的作品"}));
    ASSERT_TRUE(school.type("输入作品名", "第一") && school.tap("搜索"));
    ASSERT_NO_FATAL_FAILURE(watchWithPiano());
    school.shot("road-watched");
    ASSERT_NO_FATAL_FAILURE(tapAll({"下载", "知道了", "workComments"}));
    ASSERT_TRUE(school.type("说点什么…", "真好听") && school.tap("发送"));
    school.settle();
    for (int page = 0; page < 3; ++page) { // comments, player, search
        school.back();
        school.settle();
    }

    expectLog("Http");
    school.stopServer();
    ASSERT_TRUE(school.tap("已下载"));
    ASSERT_NO_FATAL_FAILURE(watchWithPiano());
    school.back();

    school.startServer();
    signIn(Author);
    Pages::get().open("CreationCetren");
    ASSERT_NO_FATAL_FAILURE(tapAll({"作品", "第一首"}));
    school.settle();
    school.back();
    ASSERT_TRUE(school.waitFor("真好听"));
    ASSERT_NO_FATAL_FAILURE(tapAll({"detailLike", "detailCollect"}));
    school.settle();
    const auto work = HttpApi::CreativeGetList({1, 1, {}}).value().Data.value().value(0);
    EXPECT_EQ(std::tuple(work.Like, work.Favorites, work.CommentCount), std::tuple(1, 1, 1));
}
