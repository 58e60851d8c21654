#include "base/Debugger.h"
#include "engine/Device.h"
#include "engine/Pages.h"
#include "piano/ScanPiano.h"
#include "testing/School.h"
#include "testing/StandInProgram.h"
#include "workshop/net/StagePing.h"
#include "workshop/net/UDPManager.h"

#include <QNetworkDatagram>
#include <QUdpSocket>

#include <gmock/gmock.h>

using QK::Piano::Communication::Manager::ScanPiano;

TEST(NetPage, HearsBesideTheSearchForPianosAndFreesThePortWhenItCloses)
{
    School school;
    ScanPiano::StartScanPianos(true);
    Pages::get().open("NetController");
    ASSERT_TRUE(school.tap("开始接收") && school.waitFor([&] { return !school.sees("开始接收"); }));
    UDPManager::UDPSendMessage("127.0.0.1", UDPManager::Portnumber(), QByteArray("\x0A\xFF"));
    EXPECT_TRUE(school.waitFor("0AFF"));
    EXPECT_THAT(Debugger::lines(), testing::Contains(testing::HasSubstr("0AFF")));
    ASSERT_TRUE(school.type("要发送的文字", "钢琴") && school.tap("发送"));
    EXPECT_TRUE(school.waitFor("E992A2E790B4") && school.sees("钢琴"));
    ASSERT_TRUE(school.type("IP 地址", "nowhere") && school.tap("发送"));
    EXPECT_TRUE(school.waitFor("没有发送，请检查地址"));
    ASSERT_TRUE(school.tap("测延迟"));
    EXPECT_TRUE(school.waitFor("没有回应"));
    school.settle();
    school.shot("net");

    Pages::get().close("NetController");
    ScanPiano::StartScanPianos(false);
    QUdpSocket alone;
    EXPECT_TRUE(school.waitFor([&] { return alone.bind(ScanPiano::Port, QUdpSocket::DontShareAddress); }));
}

TEST(StagePing, GivesTheTimeOrThatNothingAnswers)
{
    StandInProgram program("ping", "[ \"$*\" = '-n -c1 -W 3 127.0.0.1' ] || exit 1\n"
                                   "echo '64 bytes from 127.0.0.1: icmp_seq=1 ttl=64 time=12.7 ms'");
    School school;
    QList<int> answers;
    auto ping = [&](const QString &address) {
        const auto before = answers.size();
        StagePing::CreatePing(address, [&](int ms) { answers += ms; });
        return school.waitFor([&] { return answers.size() > before; });
    };
    StagePing::Timeout(3);
    StagePing::Timeout(0);
    StagePing::CreatePing("127.0.0.1", [&](int ms) { answers += ms; });
    ASSERT_TRUE(ping("127.0.0.1")); // ignored while the other one runs, whose answer this is
    EXPECT_EQ(StagePing::Timeout(), 20);
    EXPECT_TRUE(ping("127.0.0.1") && ping("-f"));
    EXPECT_EQ(answers, QList<int>({12, -1, -1}));

    program.replace("exit 0");
    Device::get().setReach(Device::None);
    StagePing::CreatePing("127.0.0.1", [&](int ms) { answers += ms; });
    EXPECT_EQ(answers.size(), 4); // at once
    Device::get().setReach(Device::Lan);
}
