#include "live/rtc/FakeCloud.h"
#include "live/session/Video_KAVUUI.h"
#include "live/sharing/PianoSharing.h"
#include "live/sharing/SharingLamps.h"
#include "live/views/VideoService.h"
#include "peers/relay/Relay.h"
#include "piano/Piano_Live.h"
#include "piano/RetransmissionGateway.h"
#include "testing/KeyLog.h"
#include "testing/ReservedPort.h"
#include "testing/School.h"

#include <QGuiApplication>

#include <gtest/gtest.h>

namespace {

using namespace QK::Piano::Communication;
using Manager::RetransmissionGateway;
using Models::LiveKey;
using State = PianoSharing::PiaonState;
using Mode = PianoHandle::WorkMode;
using Keys = QList<int>;

/// Another member's end of the relay. It notes a release as the negative of its key, and counts those of key 1, which no test
/// strikes, as signs of life.
class FarEnd {
public:
    FarEnd(School &school, int port) : m_client(std::make_shared<Connect::SocketClient>("127.0.0.1", port))
    {
        m_client->HandleRecMsg = [heard = m_heard](Models::ByteView bytes, auto &) {
            std::lock_guard guard(heard->lock);
            heard->cutter.feed(bytes, [&](const Models::Instruct &frame) {
                std::vector<LiveKey> keys;
                if (frame.InstructType() == Models::ConInstructEnum::DelayCheckOK)
                    heard->accepted = true;
                else if (Models::Instruct_LiveKeys::read(frame, keys))
                    for (auto &key : keys)
                        heard->keys += key.Dynamics ? key.KeyId() : -key.KeyId();
                heard->signsOfLife += int(heard->keys.removeAll(-1));
            });
        };
        m_client->StartClient();
        school.waitInRealTime([this] { return m_client->IsSocketConnected(); });
        m_client->Send(Models::Instruct_Ids(Models::ConInstructEnum::DelayCheck, std::array<uint16_t, 1>{}).InstructData());
        school.waitInRealTime([this] { return m_heard->accepted.load(); });
    }
    ~FarEnd() { m_client->Close(); }

    void send(uint32_t timeMs, uint8_t key, uint16_t force)
    {
        const std::array keys{LiveKey(m_nextId++, timeMs, key, force)};
        m_client->Send(Models::Instruct_LiveKeys(Models::ConInstructEnum::AcquisitionKey, keys).InstructData());
    }
    Keys heard() const
    {
        std::lock_guard guard(m_heard->lock);
        return m_heard->keys;
    }
    int signsOfLife() const { return m_heard->signsOfLife; }

private:
    struct Heard {
        std::mutex lock;
        Models::FrameCutter cutter;
        Keys keys;
        std::atomic<bool> accepted = false;
        std::atomic<int> signsOfLife = 0;
    };
    std::shared_ptr<Heard> m_heard = std::make_shared<Heard>();
    std::shared_ptr<Connect::SocketClient> m_client;
    uint16_t m_nextId = 0;
};

struct Sharing : testing::Test {
    void begin(const QString &holder)
    {
        sharing.begin("127.0.0.1", port, "me", holder);
        ASSERT_TRUE(until(RetransmissionGateway::IsConnected));
        far.emplace(school, port);
    }
    bool until(const std::function<bool()> &isSo) { return school.waitInRealTime(isSo); }
    bool reaches(State state)
    {
        return until([&] { return sharing.piaonState() >= state; });
    }
    QString lamp(const char *name) { return SharingLamps().property(name).toString(); }
    void startAt(const char *timeline, const QString &source = "teacher")
    {
        ASSERT_TRUE(reaches(State::ModeConfirmed));
        sharing.takeTimeline(source, timeline);
        ASSERT_TRUE(reaches(State::Started));
    }
    /// Returns when the app has passed the key to its piano.
    void deliver(uint32_t timeMs, uint8_t key)
    {
        std::atomic<bool> arrived = false;
        const auto watch = RetransmissionGateway::HandleRecLiveKeys.subscribe([&](auto &) { arrived = true; });
        far->send(timeMs, key, 200);
        ASSERT_TRUE(until([&] { return arrived.load(); }));
        school.frame();
    }
    /// A strike that is due in a moment: one that arrives a second late counts for nothing.
    void holdDown(KeyLog &log, uint8_t key)
    {
        deliver(Manager::Piano_Live::TimeLine() + 1000, key);
        ASSERT_TRUE(until([&] { return log.down() == Keys{key}; }));
    }

    rtc::FakeCloud cloud;
    VideoService::Replacement replacement{cloud};
    School school;
    const ReservedPort port;
    std::optional<peers::Relay> relay{std::in_place, "127.0.0.1", uint16_t(port)};
    std::optional<FarEnd> far;
    PianoSharing &sharing = *Video_KAVUUI::instance->sharing();
};

TEST_F(Sharing, AReceiverStartsWithTheFirstTimelineThatArrivesAndStaysInStep)
{
    using Manager::Piano_Live;
    begin("teacher");
    EXPECT_EQ(lamp("pianoText"), "钢琴未连接");
    EXPECT_TRUE(lamp("relayText").startsWith("服务器延时"));
    KeyLog log(school.connectPiano()); // during the class
    ASSERT_TRUE(reaches(State::ModeConfirmed));
    sharing.takeTimeline("stranger", "1000");
    deliver(1500, 30); // struck before this piano has started
    EXPECT_EQ(lamp("pianoText"), "钢琴准备中");

    startAt("4000"); // the first three were lost
    holdDown(log, 40);
    far->send(4150, 40, 0);
    ASSERT_TRUE(until([&] { return log.down().isEmpty(); }));
    EXPECT_EQ(log.struck(), Keys{40});
    EXPECT_TRUE(until([&] { return lamp("pianoText").startsWith("钢琴延迟"); }));

    // However many are lost between them, it takes three misses to set the piano anew.
    for (const char *timeline : {"1000000", "1005000"})
        sharing.takeTimeline("teacher", timeline);
    EXPECT_LT(Piano_Live::TimeLine(), 900000u);
    sharing.takeTimeline("teacher", "1009000");
    EXPECT_GE(Piano_Live::TimeLine(), 1008700u);
    holdDown(log, 41);

    sharing.authority_Changer("teacher");
    EXPECT_GE(sharing.piaonState(), State::Started) << "naming the present holder restarts nothing";
}

TEST_F(Sharing, NoKeyStaysDownOnAReceiver)
{
    KeyLog log(school.connectPiano());
    auto allUp = [&] { return log.down().isEmpty(); };
    begin("teacher");
    startAt("60000");

    school.piano().lose(Models::ConInstructEnum::LiveKey, 2);
    holdDown(log, 39);
    far->send(60000, 39, 0);
    EXPECT_TRUE(until(allUp)) << "the piano has lost the release";
    school.piano().lose(Models::ConInstructEnum::LiveKey, 0);

    holdDown(log, 40);
    school.run(PianoSharing::SilenceSeconds + 1);
    EXPECT_TRUE(until(allUp)) << "the source's line to the relay is lost";

    holdDown(log, 41);
    relay.reset();
    EXPECT_TRUE(until(allUp)) << "the relay is lost";
    EXPECT_EQ(lamp("relayText"), "服务器未连接");
    relay.emplace("127.0.0.1", uint16_t(port));
    ASSERT_TRUE(until(RetransmissionGateway::IsConnected));
    far.emplace(school, port);

    holdDown(log, 42);
    sharing.authority_Changer("co-host");
    EXPECT_TRUE(until(allUp)) << "the authority moves";
    ASSERT_TRUE(reaches(State::ModeConfirmed));
    deliver(61000, 50); // the teacher's last key comes late
    startAt("10", "co-host");
    Manager::Piano_Live::AlignTime(62000, true);

    holdDown(log, 43);
    emit qGuiApp->applicationStateChanged(Qt::ApplicationSuspended); // no frame follows
    for (int i = 0; i < 3000 && !allUp(); ++i)
        QThread::msleep(10);
    EXPECT_TRUE(allUp()) << "a phone puts the app in the background";
    startAt("63000", "co-host"); // it is back
    ASSERT_TRUE(until(RetransmissionGateway::IsConnected));
    far.emplace(school, port); // returns when the relay has let in both

    holdDown(log, 44);
    sharing.end();
    EXPECT_TRUE(until(allUp)) << "the class ends";
    EXPECT_EQ(log.struck(), (Keys{39, 40, 41, 42, 43, 44}));
    EXPECT_TRUE(until([&] { return school.piano().mode() == Mode::Connected; }));
    EXPECT_FALSE(RetransmissionGateway::IsConnected());
}

TEST_F(Sharing, NoKeyStaysDownWhereThePianosClockBeginsAnew)
{
    KeyLog log(school.connectPiano());
    begin("teacher");
    startAt("16700000");
    far->send(100, 40, 0); // let go after 24 bits, so at once and not after the strike
    holdDown(log, 40);
    sharing.takeTimeline("teacher", "16777716");
    EXPECT_TRUE(until([&] { return log.down().isEmpty(); }));
    holdDown(log, 41);
    EXPECT_LT(log.timesMs().last(), 500'000);
}

TEST_F(Sharing, ASourceSendsKeysAndTimelineAndLetsGoForALostPiano)
{
    school.connectPiano();
    begin("me");
    ASSERT_TRUE(until([&] { return cloud.sentSEI().size() >= 3; }));
    EXPECT_GT(cloud.sentSEI()[2].toUInt(), cloud.sentSEI()[0].toUInt());
    school.piano().press(40, 200);
    ASSERT_TRUE(until([&] { return far->heard() == Keys{40}; }));
    school.run(PianoSharing::SilenceSeconds - 1);
    EXPECT_TRUE(until([&] { return far->signsOfLife() >= 2; })) << "a key that is held is not a line that is lost";

    school.losePiano();
    EXPECT_TRUE(until([&] { return far->heard() == Keys{40, -40}; }));
    school.connectPiano();
    ASSERT_TRUE(reaches(State::Started));
    school.piano().press(41, 200);
    EXPECT_TRUE(until([&] { return far->heard() == Keys{40, -40, 41}; }));

    RetransmissionGateway::DisConnect();
    school.piano().press(41, 0); // nobody hears this
    EXPECT_TRUE(until([&] { return far->heard().contains(-41); }));
}

TEST_F(Sharing, AFeatureThatTakesThePianoKeepsItsKeysToItselfAndGivesItBack)
{
    school.connectPiano();
    begin("teacher");
    startAt("1000");
    PianoHandle game;
    game.request(Mode::Acquisition, {}, {});
    ASSERT_TRUE(until([&] { return game.isReady(); }));
    EXPECT_FALSE(RetransmissionGateway::IsConnected());
    school.run(2);
    EXPECT_TRUE(game.isHeld());

    game.release();
    startAt("9000");
    EXPECT_TRUE(until(RetransmissionGateway::IsConnected));
}

}
