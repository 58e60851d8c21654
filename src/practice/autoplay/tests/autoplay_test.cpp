#include "peers/music/Songs.h"
#include "practice/autoplay/game4_Play.h"
#include "practice/score/ScoreReader.h"
#include "practice/score/tests/Writing.h"
#include "practice/settings/Game4Configure.h"
#include "testing/School.h"

#include <gmock/gmock.h>

namespace {

using namespace writing;
using testing::ElementsAre;
using Mode = PianoHandle::WorkMode;

class AutoPlay : public testing::Test {
protected:
    AutoPlay()
    {
        Game4Configure::oldSetProperty = {.bpm = 600};
        m_plays = piano.Plays.subscribe([this](const peers::PianoPeer::Play &key) {
            std::lock_guard guard(m_lock);
            m_heard.emplace_back(key.time, key.key);
        });
        m_frames = piano.Receives.subscribe([this](const auto &frame) {
            keyFrames += frame.InstructType() == QK::Piano::Communication::Models::ConInstructEnum::PlayKey;
        });
        QObject::connect(&play, &game4_Play::started, [this] { events << "started"; });
        QObject::connect(&play, &game4_Play::finished, [this] { events << "finished"; });
        QObject::connect(&play, &game4_Play::refused, [this](const QString &message) { events << message; });
        QObject::connect(&play, &game4_Play::lost, [this] { events << "lost"; });
    }

    void open(const string &music)
    {
        m_score = score::readScore(scoreOf(attributes(1) + music)).score;
        play.setScore(&m_score);
    }
    bool comes(const QString &event)
    {
        return school.waitInRealTime([&] { return events.contains(event); }) && events.removeAll(event) == 1;
    }
    /// Times and keys that the piano has played since the last call.
    std::vector<std::pair<int, int>> heard()
    {
        std::lock_guard guard(m_lock);
        return std::exchange(m_heard, {});
    }
    std::vector<std::pair<int, int>> playToEnd(std::optional<double> end = {})
    {
        play.Play_Start(end);
        EXPECT_TRUE(comes("started") && comes("finished")) << events.join(' ').toStdString();
        return heard();
    }

    School school;
    peers::PianoPeer &piano = school.connectPiano();
    game4_Play play;
    QStringList events;
    std::atomic<int> keyFrames = 0;

private:
    score::Score m_score;
    std::mutex m_lock;
    std::vector<std::pair<int, int>> m_heard;
    base::Subscription m_plays, m_frames;
};

using P = std::pair<int, int>;

TEST_F(AutoPlay, SendsTheKeysAgainOnlyWhenTheyHaveChanged)
{
    open(note("C4", 1) + note("D4", 1) + note("E4", 1) + backup(3) + note("C3", 5, Lower));
    play.Play_Init();
    EXPECT_THAT(playToEnd(), ElementsAre(P{1, 40}, P{1, 28}, P{101, 42}, P{201, 44}));
    EXPECT_NEAR(play.time(), 5, 0.02) << "the long bass note is not cut off by the last one";

    game4_Play::StarTime = 1;
    EXPECT_THAT(playToEnd(2), ElementsAre(P{101, 42}));
    EXPECT_EQ(keyFrames, 1);

    Game4Configure::oldSetProperty.bpm = 300;
    Game4Configure::oldSetProperty.zdPlayType = 2;
    game4_Play::StarTime = 0;
    EXPECT_THAT(playToEnd(), ElementsAre(P{1, 40}, P{201, 42}, P{401, 44}));

    play.setPlayedKeys(std::vector<game4_Play::PlayedKey>{{1, 1, 50, 200}, {0.5, 1, 52, 200}, {0, 1, 200, 200}});
    EXPECT_THAT(playToEnd(), ElementsAre(P{101, 52}, P{201, 50}));
}

TEST_F(AutoPlay, AStartLateInASongWaitsForItsKeys)
{
    open(repeated(note("C4", 1), 1999) + note("D4", 1));
    game4_Play::StarTime = 1999;
    EXPECT_THAT(playToEnd(), ElementsAre(P{199901, 42}));
}

TEST_F(AutoPlay, OnlyTheLastOfQuickStartsCounts)
{
    open(repeated(note("C4", 100), 100));
    play.Play_Start();
    ASSERT_TRUE(comes("started"));
    piano.answerLate(200);
    play.Play_Start();
    play.Play_Stop();
    game4_Play::StarTime = 5000;
    play.Play_Start();
    EXPECT_FALSE(play.isPlaying());
    EXPECT_EQ(play.time(), 5000);
    ASSERT_TRUE(comes("started"));
    EXPECT_GE(play.time(), 5000.9) << "half of the round trip has been played already";
    play.Play_Quit();
    EXPECT_TRUE(school.waitInRealTime([&] { return piano.mode() == Mode::Connected; }));
    EXPECT_THAT(events, ElementsAre());
}

TEST_F(AutoPlay, SaysWhyItDoesNotPlayAndPlaysAgainAfterALoss)
{
    open(rest(4));
    play.Play_Start();
    EXPECT_TRUE(comes("没有可以播放的音符"));

    open(note("C4", 600));
    play.Play_Start();
    ASSERT_TRUE(comes("started"));
    PianoHandle other;
    other.request(Mode::Acquisition, {}, {});
    EXPECT_TRUE(comes("lost"));
    play.Play_Start();
    ASSERT_TRUE(comes("started"));

    school.losePiano();
    EXPECT_TRUE(comes("lost"));
    play.Play_Start();
    EXPECT_TRUE(comes("钢琴未连接，请先连接钢琴"));
    school.connectPiano();
    play.Play_Start();
    EXPECT_TRUE(comes("started"));
}

TEST_F(AutoPlay, PlayerPausesSeeksAndResumes)
{
    AutoPlayer player;
    const auto reaches = [&](AutoPlayer::State state) { return school.waitInRealTime([&] { return player.state() == state; }); };
    player.load({{0, 300'000, 41, 100, 100}, {0, 600'000, 42, 100, 100}});
    player.play();
    player.pause(); // before the piano has the keys
    player.resume();
    ASSERT_TRUE(reaches(AutoPlayer::State::Playing));
    player.pause();
    player.seek(599'900);
    EXPECT_EQ(player.positionMs(), 599'900);
    player.resume();
    ASSERT_TRUE(reaches(AutoPlayer::State::Stopped));
    EXPECT_THAT(heard(), ElementsAre(P{600'000, 42}));
}

TEST(ServerSongs, AreReadWithEveryTieJoined)
{
    for (const music::Song &song : music::songs()) {
        SCOPED_TRACE(song.record.Title.toStdString());
        const score::ReadResult read = score::readScore(song.score.toStdString());
        ASSERT_EQ(read.error, "");
        EXPECT_EQ(read.score.musicalName, song.record.Title.toStdString());
        EXPECT_TRUE(read.score.bpm);
        EXPECT_EQ(std::ranges::count_if(read.score.notes, [](const auto &note) { return note.tiedFrom != score::None; }),
                  song.score.count("<tie type=\"stop\""));
        EXPECT_EQ(qsizetype(read.score.slurs.size()), song.score.count("<slur number=\"1\" type=\"start\""));
        EXPECT_EQ(qsizetype(read.score.wedges.size()), song.score.count("<wedge type=\"stop\""));
        EXPECT_EQ(qsizetype(read.score.pedals.size()), song.score.count("<pedal type=\"start\""));
    }
}

}
