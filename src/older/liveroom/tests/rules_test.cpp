#include "older/link/OlderPianoLink.h"
#include "older/liveroom/BLE_messge_Manger_Ble.h"
#include "older/liveroom/SensorKeys.h"
#include "webapi/YCTool.h"

#include <gtest/gtest.h>

#include <random>

namespace {

double &BeiJingTime = ToolBox::YCTool::BeiJingTime;

/// The piano at the other end of the older text link.
struct OlderLive : testing::Test {
    OlderLive()
    {
        piano.close();
        piano.linkAccepted();
        BeiJingTime = 0;
    }
    ~OlderLive() override { piano.close(); }

    /// What the piano is told within so many seconds.
    QByteArray told(double seconds)
    {
        piano.soketeByteSList.clear();
        for (; seconds > 0.01; seconds -= 0.02)
            resync.step(0.02);
        QByteArray all;
        for (const auto &sent : piano.soketeByteSList)
            all += sent.data;
        return all;
    }
    void say(std::initializer_list<const char *> lines)
    {
        for (const char *line : lines)
            resync.takeAnswer(line);
    }
    QByteArray lastFrame() const
    {
        const int last = piano.LJpianoMeesgeList_SaveNum - 1;
        return last < 0 ? QByteArray() : piano.LJpianoMeesgeList[last].data;
    }

    OlderPianoLink &piano = OlderPianoLink::loaclGame();
    PianoResync resync;
    KeyRelay relay{resync};
};

const QByteArray ClearFrame = "LJ000000000000000ZY\r\n", Query = "ASKTIM\r\n";

}

TEST_F(OlderLive, KeyTextBecomesFramesForThePiano)
{
    const struct {
        const char *item;
        double clockMs;
        const char *frame; // without its end; nothing for an item that is dropped
        int leadMs;
    } cases[] = {
        {"FAYG400250001234FFFCFD", 1234, "LJ000100143440250", 200},
        {"FADF280064001000 7FCFD", 4096, "LJ000100429640400", 200}, // hexadecimal; 500 - 100
        {"FADF59000000100007FCFD", 4146, "LJ000100429689000", 150}, // the pedal goes up, late
        {"FADG2801F4000000FFFCFD", 0, "LJ000100020040000", 200},
        {"FAYG400250999900FFFCFD", 50, "LJ000100010040250", 50}, // the clock has started over
        {"FAYG400250000050FFFCFD", 999900, "LJ000100025040250", 350},
        {"FAZZ400250001234FFFCFD", 0, "", 0},
        {"FAYG000250001234FFFCFD", 0, "", 0},
        {"FAYG900250001234FFFCFD", 0, "", 0},
        {"FADF2801F5001000FFFCFD", 0, "", 0},
        {"FADF280064FFFFFFFFFCFD", 0, "", 0},
        {"FAYG4002-0001234FFFCFD", 0, "", 0},
        {"FAYG400250001234FFFCF", 0, "", 0},
    };
    for (const auto &c : cases) {
        piano.close();
        resync.PianoDataIndex = 0;
        BeiJingTime = c.clockMs;
        int leadMs = 0;
        const auto heard = relay.relayed.subscribe([&](int ms) { leadMs = ms; });
        EXPECT_EQ(relay.ZiBoDGDataDeal(QByteArray(c.item) + "|FADF"), "FADF");
        EXPECT_EQ(lastFrame(), *c.frame ? QByteArray(c.frame) + "ZY\r\n" : QByteArray()) << c.item;
        EXPECT_EQ(leadMs, c.leadMs) << c.item;
    }
    resync.PianoDataIndex = 9999;
    relay.ZiBoDGDataDeal("FAYG400250001234FFFCFD|");
    EXPECT_EQ(lastFrame().left(6), "LJ0001"); // never 0, which empties the piano
    EXPECT_EQ(KeyRelay::clearFrame(), ClearFrame);
    EXPECT_EQ(KeyRelay::lJSendDataToByte(12345, -5, 7, 1000), "LJ123400000107100ZY\r\n");
}

TEST(LiveClock, TheLeadBridgesItsNewStart)
{
    EXPECT_EQ(clockLeadMs(950'000, 50'000), -100'000);
    EXPECT_EQ(clockLeadMs(500'000, 499'000), 1'000);
    EXPECT_EQ(clockLeadMs(1'000, 999'000), 2'000);
}

TEST_F(OlderLive, OnlyMissedReleasesAreNamedToThePiano)
{
    relay.ZiBoDGDataDeal("FAYG400250001234FFFCFD|FAYG400000001235FFFCFD|FAYG070000001236FFFCFD|");
    const std::pair<const char *, const char *> cases[] = {
        {"reneed,0001,0000,0000,0000,0000,num", "resend,00,00,00,00,00,num\r\n"},
        {"reneed,0003,0001,0000,0002,0000,num", "resend,07,40,00,00,00,num\r\n"},
        {"reneed,0003,x001,0000,0002,0000,num", ""}};
    for (const auto &[request, answer] : cases) {
        piano.soketeByteSList.clear();
        relay.LjDownBufaDeal(request);
        EXPECT_EQ(piano.soketeByteSList.isEmpty() ? "" : piano.soketeByteSList.first().data, answer);
    }
}

TEST_F(OlderLive, SensorDataOfTheVideoServiceIsKept)
{
    relay.dealFrameData("NotMust&Piano&one&12.5&3|Must&Piano&two&1&1|NotMust&Piano&three&x&1|NotMust&Piano&four&1&1");
    ASSERT_EQ(relay.PianoYCDataList.size(), 1);
    const auto &kept = relay.PianoYCDataList[0];
    EXPECT_EQ(std::tuple(kept.data, kept.TimePoint, kept.ImYCIndex), std::tuple("one", 12.5, 3));
    relay.dealFrameData(QByteArray("NotMust&Piano&more&1&1|").repeated(200));
    EXPECT_EQ(relay.PianoYCDataList.size(), 100);
}

TEST_F(OlderLive, AFrameGoesAgainUnlessItIsConfirmedInTime)
{
    relay.lJDataStructList = {{"one", 1, 0.3f}, {"two", 2, 0.3f}};
    relay.confirm(1);
    EXPECT_TRUE(relay.step(0.2));
    EXPECT_EQ(lastFrame(), "");
    EXPECT_FALSE(relay.step(0.2));
    EXPECT_EQ(lastFrame(), "two");
}

TEST_F(OlderLive, TheSendersPianoIsPutInStepAndGivesTheClock)
{
    QStringList clocks;
    const auto heard = resync.sendMeesge.subscribe([&](const QString &clock) { clocks += clock; });
    EXPECT_EQ(told(2), "");
    resync.begin(true);
    EXPECT_EQ(told(2), ""); // the piano doesn't report its keys yet
    say({"CJOK"});
    EXPECT_EQ(told(1.1), ClearFrame + ClearFrame);
    say({"PROK", "Cler is OK"});
    EXPECT_EQ(told(0.4), "PRSTART\r\nPRSTART\r\n");
    say({"PROK"});
    EXPECT_EQ(told(1.5), Query + Query);
    EXPECT_TRUE(clocks.isEmpty());
    say({"ASKTIM=12x456", "ASKTIM=123456"});
    EXPECT_EQ(resync.zhiBoRestoreState, PianoResync::InStep);
    EXPECT_EQ(told(8.1), Query);
    EXPECT_EQ(clocks.first(), "123476");
    EXPECT_NEAR(clocks.size(), 27, 2);

    // After ten minutes it starts anew, in a pause of the playing.
    resync.againCalibrationTime = 0;
    say({"ASKTIM=600000"});
    EXPECT_EQ(resync.zhiBoRestoreState, PianoResync::InStep);
    told(6);
    say({"ASKTIM=606000"});
    EXPECT_EQ(resync.zhiBoRestoreState, PianoResync::Clear);

    resync.leave();
    say({"ASKTIM=606000", "Cler is OK", "PROK"});
    EXPECT_EQ(resync.zhiBoRestoreState, PianoResync::Idle);
}

TEST_F(OlderLive, AReceiverFollowsTheSendersClockAndSetsItsPiano)
{
    const auto hear = [&](int times, const char *clock) {
        while (times--)
            resync.takeClock(clock);
    };
    resync.begin(false);
    say({"CJOK", "Cler is OK", "PROK"});
    EXPECT_EQ(told(2), ""); // it has no clock yet
    BeiJingTime = 20;
    hear(9, "999950");
    EXPECT_EQ(BeiJingTime, 20);
    hear(1, "999950");
    EXPECT_EQ(BeiJingTime, 999950);
    EXPECT_EQ(told(0.02), "XGTIM=999970XY\r\n");
    say({"XGTIMOKXY"});
    EXPECT_EQ(resync.zhiBoRestoreState, PianoResync::InStep);

    BeiJingTime = 5000;
    hear(9, "5070");
    hear(1, "5069"); // near enough: the nine are forgotten
    hear(9, "5070");
    EXPECT_EQ(BeiJingTime, 5000);
    hear(1, "5070");
    EXPECT_EQ(BeiJingTime, 5070);
    hear(20, "nan");
    hear(20, "-1");
    EXPECT_EQ(BeiJingTime, 5070);

    EXPECT_EQ(told(1.9), ""); // not while keys may come
    EXPECT_EQ(told(0.7).count("XGTIM="), 2);
    say({"XGTIMOKXY"});
    EXPECT_EQ(told(2), "");
    say({"LJTIME=001000....002000............"});
    EXPECT_EQ(resync.zhiBoRestoreState, PianoResync::InStep);
    say({"LJTIME=001000....001100............"});
    EXPECT_EQ(resync.zhiBoRestoreState, PianoResync::Clear);
}

TEST_F(OlderLive, SensorLinesBecomeKeyText)
{
    const std::pair<const char *, const char *> cases[] = {
        {"YCDF28EE00000003E8FCFD", ""}, // the key leaves its rest at 1000 ms
        {"YCDF28AA0000640010FCFD", ""},
        {"YCDF28AB00006E0074FCFD", "FAYG400450001000FFFCFD"}, // 100 further in 10: 500 - 5 * 10
        {"YCDF28AC0000780074FCFD", ""},                       // its force is known already
        {"YCDF28BA0003E80000FCFD", "FAYG400000001100FFFCFD"},
        {"YCDF59AA0003E80000FCFD", "FAYG890250000000FFFCFD"}, // the pedal has one force
        {"YCDF28AB00006E0000FCFD", "FAYG400255001000FFFCFD"}, // it can't have gone back
        {"YCDF5AAB00006E0000FCFD", ""},
        {"YCDF28AB00006E0000FCF", ""},
    };
    SensorKeys keys(resync);
    for (const auto &[line, item] : cases)
        EXPECT_EQ(keys.YCPainoDataDeal(line), item) << line;
}

TEST_F(OlderLive, AnyTextInAnyCutsDoesNoHarm)
{
    const QByteArray words[] = {"FADF28006400100007FCFD",
                                "|",
                                "\n",
                                "reneed,0001,9999,0000,0000,0000,num",
                                "ASKTIM=",
                                "LJTIME=",
                                "9",
                                "FAYG",
                                "ackLJ",
                                "ZD",
                                "\xff"};
    std::mt19937 random(12);
    QByteArray rest;
    SensorKeys keys(resync);
    for (int i = 0; i < 20000; ++i) {
        const QByteArray word = words[random() % std::size(words)], cut = word.left(1 + int(random() % word.size()));
        rest = relay.ZiBoDGDataDeal(rest + cut).left(50);
        relay.LjDownBufaDeal(cut);
        resync.takeAnswer(cut);
        resync.takeClock(cut);
        keys.YCPainoDataDeal(cut);
    }
}
