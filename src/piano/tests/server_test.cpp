#include "Peer.h"
#include "piano/InstructHandle.h"
#include "piano/PianoCommunication.h"
#include "piano/PlayKey_Samples.h"
#include "piano/SocketServer.h"
#include "piano/socketUdp.h"

#include <gmock/gmock.h>

using QK::Piano::Communication::Connect::SocketClient;
using QK::Piano::Communication::Connect::SocketConnection;
using QK::Piano::Communication::Connect::SocketServer;
using QK::Piano::Communication::Connect::socketUdp;
using QK::Piano::Communication::Manager::InstructHandle;
using QK::Piano::Communication::Manager::PianoCommunication;

namespace {
/// Bytes and counts that other threads write down.
struct Notes {
    std::mutex lock;
    Bytes bytes;
    std::atomic<int> started{0}, closed{0}, failed{0};
    void add(ByteView more)
    {
        std::lock_guard guard(lock);
        bytes.insert(bytes.end(), more.begin(), more.end());
    }
    Bytes all()
    {
        std::lock_guard guard(lock);
        return bytes;
    }
};

Bytes longMessage()
{
    Bytes message(300000);
    for (size_t i = 0; i < message.size(); ++i)
        message[i] = uint8_t(i * 7 + i / 256);
    return message;
}
}

TEST(SocketServer, TakesConnectionsOneByOneAndHandsOnTheirBytesInOrder)
{
    Notes here, there;
    auto server = std::make_shared<SocketServer>(0, "127.0.0.1");
    server->HandleNewClientConnected = [&](SocketServer &server, const SocketServer::Connection &connection) {
        server.AddConnection(connection);
        ++here.started;
    };
    server->HandleRecMsg = [&](ByteView bytes, SocketConnection &, SocketServer &) { here.add(bytes); };
    server->HandleClientClose = [&](SocketConnection &, SocketServer &) { ++here.closed; };
    server->HandleException = [&](const std::system_error &) { ++here.failed; };
    server->Send("nobody hears it");
    server->StartListen(); // before it has an address
    ASSERT_TRUE(eventually([&] { return here.failed == 2; }));
    server->StartServer();

    auto connect = [&] {
        auto client = std::make_shared<SocketClient>("127.0.0.1", server->Port());
        client->HandleRecMsg = [&](ByteView bytes, SocketClient &) { there.add(bytes); };
        client->HandleClientClose = [&](SocketClient &) { ++there.closed; };
        client->StartClient();
        return client;
    };
    auto first = connect();
    ASSERT_TRUE(eventually([&] { return here.started == 1 && first->IsSocketConnected(); }));
    first->Send(longMessage());
    ASSERT_TRUE(eventually([&] { return here.all() == longMessage(); }));
    server->Send("琴", "GBK");
    server->Send("琴");
    ASSERT_TRUE(eventually([&] { return there.all() == Bytes{0xC7, 0xD9, 0xE7, 0x90, 0xB4}; }));
    EXPECT_THROW(server->Send("琴", "no such encoding"), std::invalid_argument);
    EXPECT_EQ(server->GetTheConnection({})->Host(), "127.0.0.1");

    // One is listed already: the next one is accepted only when asked for, and closed at once.
    auto second = connect();
    server->StartListen();
    ASSERT_TRUE(eventually([&] { return here.started == 2 && here.closed == 1 && there.closed == 1; }));
    EXPECT_EQ(server->GetConnectionCount(), 1u);

    first->Close();
    ASSERT_TRUE(eventually([&] { return here.closed == 2; }));
    EXPECT_EQ(server->GetConnectionCount(), 0u);
    second->Close();
    server->StartListen();
    server->StopServer();
    QK::Piano::Communication::Connect::waitForThreads();
    EXPECT_EQ(here.failed, 2);
}

TEST(PianoCommunication, CarriesBytesAndConnectsOnlyOnce)
{
    Peer peer([](Peer &peer, const Instruct &frame) { peer.send(frame); });
    Notes notes;
    auto link = std::make_shared<PianoCommunication>(peer.piano());
    link->HandlePianoStarted = [&](PianoCommunication &) { ++notes.started; };
    link->HandleRecMsg = [&](ByteView bytes, PianoCommunication &) { notes.add(bytes); };
    link->HandlePianoClose = [&](PianoCommunication &) { ++notes.closed; };
    link->Connect();
    ASSERT_TRUE(eventually([&] { return notes.started == 1 && peer.connected(); }));
    EXPECT_TRUE(link->Connect());
    EXPECT_EQ(link->CPiano().WorkMode, WorkModeEnum::Connected);
    peer.send(longMessage());
    ASSERT_TRUE(eventually([&] { return notes.all() == longMessage(); }));
    link->DisConnect();
    ASSERT_TRUE(eventually([&] { return notes.closed == 1; }));
    EXPECT_FALSE(link->IsConnected());
    link = nullptr;
    QK::Piano::Communication::Connect::waitForThreads();
    EXPECT_EQ(notes.started, 1);
}

TEST(socketUdp, PutsPacketsTogetherFromThePeersDatagrams)
{
    const std::string here = socketUdp::GetLocalIP();
    if (here.empty()) {
        EXPECT_FALSE(socketUdp("127.0.0.1", 9).isOpen());
        GTEST_SKIP() << "this machine's name has no address";
    }
    socketUdp socket(here, 9), sender(here, std::stoi(socket.Port));
    ASSERT_TRUE(socket.isOpen() && sender.isOpen());
    EXPECT_NE(socket.Port, sender.Port);

    Notes notes;
    std::atomic<int> packets{0};
    auto heard = socket.ReceiveEvent.subscribe([&](ByteView packet) {
        notes.add(packet);
        ++packets;
    });
    Bytes expected;
    for (uint8_t round = 1; round <= 3; ++round) {
        EXPECT_TRUE(sender.SendMsg(Bytes(1000, round)));
        EXPECT_TRUE(sender.SendMsg(Bytes()));
        EXPECT_TRUE(sender.SendMsg(Bytes(600, uint8_t(round + 100)))); // its last 128 bytes are beyond the packet
        expected.insert(expected.end(), 1000, round);
        expected.insert(expected.end(), 472, uint8_t(round + 100));
    }
    EXPECT_TRUE(eventually([&] { return packets == 3; }));
    EXPECT_EQ(notes.all(), expected);
    EXPECT_THROW(socket.SetBufferSize(socketUdp::MostPagLength + 1), std::invalid_argument);
    EXPECT_THROW(socketUdp("nowhere", 1), std::invalid_argument);
}

TEST(PlayKey_Samples, EndWithThePedal)
{
    const PlayKey last = PlayKey_Samples::GetTest1().back();
    EXPECT_EQ(std::tuple(last.Id, last.KeyId(), last.Time), std::tuple(88, 89, 44500u));
    EXPECT_EQ(PlayKey_Samples::GetTest2()[0].Length, 20000);
}

TEST(InstructHandle, HexTexts)
{
    EXPECT_EQ(InstructHandle::ConvertHexStringToBytes("F FE4 01 02"), (Bytes{0xFF, 0xE4, 1, 2}));
    EXPECT_TRUE(InstructHandle::ConvertHexStringToBytes(" ").empty());
    EXPECT_THROW(InstructHandle::ConvertHexStringToBytes("FFE"), std::invalid_argument);
    EXPECT_THROW(InstructHandle::ConvertHexStringToBytes("0G"), std::invalid_argument);
}
