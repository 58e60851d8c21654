#include "peers/relay/Relay.h"
#include "peers/relay/tests/Caller.h"

#include <csignal>
#include <gtest/gtest.h>
#include <sys/wait.h>

using namespace peers;
using namespace QK::Piano::Communication::Models;
using T = ConInstructEnum;

namespace {
Instruct keys(std::initializer_list<LiveKey> keys) { return Instruct_LiveKeys(T::AcquisitionKey, std::vector(keys)); }
Instruct ids(T type, std::vector<uint16_t> ids) { return Instruct_Ids(type, ids); }

// An answered delay check shows that the relay knows the caller and has read all it sent.
void settle(Caller &caller)
{
    caller.send(ids(T::DelayCheck, {9}));
    ASSERT_TRUE(caller.next(T::DelayCheckOK));
}
}

TEST(Relay, PassesKeyFramesUnchangedToAllOthersOnly)
{
    Relay relay;
    Caller teacher(relay.port()), pupil(relay.port()), other(relay.port());
    settle(pupil);
    settle(other);
    auto frame = keys({{1, 2000, 40, 300}, {2, 0xffffff, 89, 0xffff}}).InstructData();
    teacher.send(std::span(frame).first(7));
    teacher.send(std::span(frame).subspan(7));
    for (auto *caller : {&pupil, &other}) {
        auto got = caller->next();
        ASSERT_TRUE(got);
        EXPECT_EQ(got->InstructData(), frame);
    }
    teacher.send(ids(T::DelayCheck, {7, 8}));
    auto answer = teacher.next(); // its own keys don't come back
    ASSERT_TRUE(answer);
    EXPECT_EQ(answer->InstructData(), ids(T::DelayCheckOK, {7}).InstructData());
}

TEST(Relay, PassesNothingElse)
{
    Relay relay;
    Caller hostile(relay.port()), pupil(relay.port());
    settle(pupil);
    hostile.send(Bytes{0, 255, 16, 0, 255, 230, 0, 255, 230, 1, 5}); // noise, checks without an id
    hostile.send(keys({}));
    hostile.send(Bytes{255, 192, 4, 0, 1, 2, 3});               // a torn record
    hostile.send(Bytes{255, 192, 8, 0, 1, 0, 0, 0, 90, 1, 44}); // no such key
    hostile.send(Bytes{255, 192, 8, 0, 1, 0, 0, 0, 0, 1, 44});
    hostile.send(Instruct_Bytes(T::ModelChoice, Bytes{2}));
    hostile.send(Instruct_LiveKeys(T::LiveKey, std::vector<LiveKey>{{1, 0, 40, 300}}));
    auto good = keys({{3, 0, 1, 300}});
    hostile.send(good);
    auto got = pupil.next();
    ASSERT_TRUE(got);
    EXPECT_EQ(got->InstructData(), good.InstructData());
}

TEST(Relay, SlowsAFloodAtItsSource)
{
    auto relay = std::make_unique<Relay>();
    Caller pupil(relay->port()), flood(relay->port()), teacher(relay->port());
    settle(pupil);
    auto begin = std::chrono::steady_clock::now();
    std::thread flooding(
        [&, big = Instruct_LiveKeys(T::AcquisitionKey, std::vector<LiveKey>(31, {5, 0, 40, 300})).InstructData()] {
            for (int i = 0; i < 40000; ++i) // 10 MB, or until the relay has ended
                flood.send(big);
        });
    for (uint16_t i = 0; i < 20; ++i) {
        teacher.send(keys({{i, 0, 41, 300}}));
        std::optional<Instruct> got;
        do
            got = pupil.next();
        while (got && got->ParaData()[5] != 41);
        EXPECT_TRUE(got && got->ParaData()[1] == i) << i;
    }
    double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
    EXPECT_LT(double(pupil.received.size()), Relay::Burst + Relay::Rate * (seconds + 1) + 4096);
    relay.reset();
    flooding.join();
}

TEST(Relay, CutsOffWhoReadsNothing)
{
    Relay relay;
    Caller stalled(relay.port(), 4096), pupil(relay.port());
    settle(stalled);
    settle(pupil);
    auto frame = Instruct_LiveKeys(T::AcquisitionKey, std::vector<LiveKey>(31, {5, 0, 40, 300}));
    for (int sender = 0; sender < 10; ++sender) { // 250 KB within what ten clients may send at once
        Caller teacher(relay.port());
        for (int i = 0; i < 100; ++i)
            teacher.send(frame);
        for (int i = 0; i < 100; ++i)
            ASSERT_TRUE(pupil.next());
    }
    while (stalled.next()) {
    }
    EXPECT_TRUE(stalled.closed);
}

TEST(Relay, FullRoomLetsGoOfTheLongestSilent)
{
    Relay relay;
    Caller silent(relay.port());
    settle(silent);
    std::vector<std::unique_ptr<Caller>> others;
    for (size_t i = 0; i < Relay::MaxClients; ++i) {
        others.push_back(std::make_unique<Caller>(relay.port()));
        settle(*others.back());
    }
    EXPECT_FALSE(silent.next());
    EXPECT_TRUE(silent.closed);
    settle(*others.front());
}

// The program: tells its port, serves, and ends when told or when the process that started it has ended.
TEST(Relay, ProgramEndsWithItsParent)
{
    const char *bin = std::getenv("QF_BIN");
    auto program = std::string(bin ? bin : ".") + "/qinfang-relay";
    if (::access(program.c_str(), X_OK) != 0)
        GTEST_SKIP() << "no " << program;
    int out[2];
    ASSERT_EQ(::pipe(out), 0);
    pid_t middle = ::fork();
    if (middle == 0) {
        ::alarm(60);
        auto parent = std::to_string(::getpid());
        if (::fork() == 0) {
            ::dup2(out[1], 1);
            ::close(out[0]);
            ::close(out[1]);
            ::execl(program.c_str(), program.c_str(), "--parent", parent.c_str(), nullptr);
            ::_exit(127);
        }
        for (;;)
            ::pause();
    }
    ::close(out[1]);
    char line[32] = {};
    ASSERT_GT(::read(out[0], line, sizeof line - 1), 0);
    int port = 0;
    ASSERT_EQ(std::sscanf(line, "ready %d", &port), 1) << line;
    Caller caller{uint16_t(port)};
    settle(caller);
    ::kill(middle, SIGKILL);
    ::waitpid(middle, nullptr, 0);
    pollfd end{out[0], POLLIN, 0};
    ASSERT_EQ(::poll(&end, 1, 15000), 1);
    EXPECT_EQ(::read(out[0], line, 1), 0); // its standard output closed: it has ended
    ::close(out[0]);
}

TEST(Relay, TakesAFreePortOfItsRange)
{
    const Relay first;
    EXPECT_THROW(Relay("127.0.0.1", first.port()), std::system_error);
    const Ports range = portsIn("21000-21999");
    const Relay second("127.0.0.1", range), third("127.0.0.1", range);
    EXPECT_NE(second.port(), third.port());
    for (const Relay *relay : {&second, &third})
        EXPECT_TRUE(relay->port() >= 21000 && relay->port() <= 21999) << relay->port();
    for (const char *wrong : {"", "x", "-5", "5-", "0-9", "9-5", "1-70000", "1-2-3"})
        EXPECT_THROW(portsIn(wrong), std::invalid_argument) << wrong;
}
