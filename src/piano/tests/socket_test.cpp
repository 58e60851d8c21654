#include "Peer.h"
#include "piano/SocketClient.h"

#include <gtest/gtest.h>

using QK::Piano::Communication::Connect::SocketClient;

namespace {
struct Client {
    std::atomic<int> started{0}, closed{0}, failed{0};
    std::mutex lock;
    std::vector<Bytes> chunks;
    std::shared_ptr<SocketClient> client;

    Client(uint16_t port, int timeout = 5000) : client(std::make_shared<SocketClient>("127.0.0.1", port, timeout))
    {
        client->HandleClientStarted = [this](auto &) { ++started; };
        client->HandleClientClose = [this](auto &) { ++closed; };
        client->HandleException = [this](auto &) { ++failed; };
        client->HandleRecMsg = [this](ByteView bytes, auto &) {
            std::lock_guard guard(lock);
            chunks.emplace_back(bytes.begin(), bytes.end());
        };
        client->StartClient();
    }
    ~Client()
    {
        client->Close();
        QK::Piano::Communication::Connect::waitForThreads();
    }
    Bytes all()
    {
        std::lock_guard guard(lock);
        Bytes bytes;
        for (auto &chunk : chunks)
            bytes.insert(bytes.end(), chunk.begin(), chunk.end());
        return bytes;
    }
};
}

TEST(SocketClient, CarriesBytesBothWaysAndClosesOnce)
{
    Peer peer([](Peer &peer, const Instruct &frame) { peer.send(frame); });
    for (bool byPeer : {true, false}) {
        Client here(peer.port);
        ASSERT_TRUE(eventually([&] { return here.started == 1 && peer.connected(); }));
        Bytes message(3000);
        for (size_t i = 0; i < message.size(); ++i)
            message[i] = uint8_t(i * 7);
        peer.send(message);
        ASSERT_TRUE(eventually([&] { return here.all() == message; }));
        EXPECT_GE(here.chunks.size(), 2u);

        here.client->Send("\xFF\xE2\x03琴");
        ASSERT_TRUE(eventually([&] { return !peer.got(Type::UpdateRom).empty(); }));
        EXPECT_EQ(peer.got(Type::UpdateRom)[0].ParaData(), (Bytes{0xE7, 0x90, 0xB4}));

        byPeer ? peer.cut() : here.client->Close();
        ASSERT_TRUE(eventually([&] { return here.closed == 1; }));
        here.client->Close();
        here.client->Send("late");
        EXPECT_FALSE(here.client->IsSocketConnected());
        EXPECT_EQ(here.closed, 1);
        EXPECT_EQ(here.failed, 0);
    }
}

TEST(SocketClient, APeerThatGoesWithBytesUnreadHasClosedTheLinkAndNotBrokenIt)
{
    Peer peer([](Peer &, const Instruct &) {});
    peer.frozen = true;
    Client here(peer.port);
    ASSERT_TRUE(eventually([&] { return here.started == 1 && peer.connected(); }));
    here.client->Send("unread");
    peer.cut();
    ASSERT_TRUE(eventually([&] { return here.closed == 1; }));
    EXPECT_EQ(here.failed, 0);
}

TEST(SocketClient, TheLastWordsArriveThoughThePeerStillSpeaks)
{
    Peer peer([](Peer &, const Instruct &) {});
    Client here(peer.port);
    ASSERT_TRUE(eventually([&] { return here.started == 1 && peer.connected(); }));
    peer.frozen = true;
    sleepMs(20); // it may be reading
    here.client->Send(Instruct(Type::PlayStop).InstructData());
    here.client->Close();
    for (int report = 0; report < 3; ++report)
        peer.send(Bytes(100));
    peer.frozen = false;
    EXPECT_TRUE(eventually([&] { return !peer.connected(); }));
    EXPECT_EQ(peer.got(Type::PlayStop).size(), 1u);
}

TEST(SocketClient, AFailedConnectOnlyRaisesTheException)
{
    uint16_t port = Peer().port; // nobody listens any more
    Client here(port);
    ASSERT_TRUE(eventually([&] { return here.failed == 1; }));
    here.client->Send("nothing");
    EXPECT_EQ(here.started + here.closed, 0);
    EXPECT_THROW(SocketClient("192.168.1", 5078), std::invalid_argument);
    EXPECT_THROW(SocketClient("127.0.0.1", 0), std::invalid_argument);
}

TEST(SocketClient, AConnectThatHangsCanBeClosed)
{
    // A listener whose queue is full answers nobody.
    sockaddr_in here{};
    here.sin_family = AF_INET;
    here.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof here;
    std::vector<int> sockets{::socket(AF_INET, SOCK_STREAM, 0)};
    ::bind(sockets[0], reinterpret_cast<sockaddr *>(&here), size);
    ::listen(sockets[0], 0);
    ::getsockname(sockets[0], reinterpret_cast<sockaddr *>(&here), &size);
    for (int i = 0; i < 3; ++i) {
        sockets.push_back(::socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0));
        [[maybe_unused]] int pending = ::connect(sockets.back(), reinterpret_cast<sockaddr *>(&here), size);
    }
    {
        Client client(ntohs(here.sin_port));
        sleepMs(50);
        client.client->Close();
        QK::Piano::Communication::Connect::waitForThreads();
        EXPECT_EQ(client.started + client.closed + client.failed, 0);
    }
    for (int socket : sockets)
        ::close(socket);
}

TEST(SocketClient, ASilentLinkEndsAtTheNextSendWhileChecked)
{
    Peer peer([](Peer &, const Instruct &) {});
    Client here(peer.port, 1000);
    ASSERT_TRUE(eventually([&] { return here.started == 1; }));
    sleepMs(1100);
    here.client->Send("unchecked");
    here.client->DelayCheck(true); // the clock starts here, not at the last byte received
    here.client->Send("checked");
    EXPECT_TRUE(here.client->IsSocketConnected());
    sleepMs(1100);
    here.client->Send("too late");
    EXPECT_FALSE(here.client->IsSocketConnected());
    EXPECT_EQ(here.closed, 1);
    EXPECT_EQ(here.failed, 0);
}

TEST(SocketClient, APeerThatTakesNothingBlocksNobody)
{
    Peer peer([](Peer &, const Instruct &) {});
    peer.frozen = true;
    Client here(peer.port, 300);
    ASSERT_TRUE(eventually([&] { return here.started == 1; }));
    Bytes block(1 << 16);
    auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < 400; ++i) // more than the system buffers
        here.client->Send(block);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(1));
    EXPECT_TRUE(eventually([&] { return here.closed == 1; }));
    EXPECT_EQ(here.failed, 1);
}

TEST(SocketClient, WhatTheSystemDoesNotTakeFollowsInOrder)
{
    std::atomic<int> wrong{0}, got{0};
    Peer peer([&](Peer &, const Instruct &frame) {
        for (auto byte : frame.ParaData())
            wrong += byte != uint8_t(got % 251);
        ++got;
    });
    peer.frozen = true;
    peer.useSmallPackets();
    Client here(peer.port);
    ASSERT_TRUE(eventually([&] { return here.started == 1; }));
    const auto frame = [](int i) { return Instruct_Bytes(Type::UpdateRom, Bytes(250, uint8_t(i % 251))).InstructData(); };
    constexpr int together = 2000, frames = 3000; // 500 KB at once, more than the system takes; all fit into the outbox
    Bytes block;
    for (int i = 0; i < together; ++i)
        std::ranges::copy(frame(i), std::back_inserter(block));
    here.client->Send(block);
    for (int i = together; i < frames; ++i)
        here.client->Send(frame(i));
    peer.frozen = false;
    EXPECT_TRUE(eventually([&] { return got == frames; })) << got;
    EXPECT_EQ(wrong, 0);
    EXPECT_EQ(here.failed, 0);
}
