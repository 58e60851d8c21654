/*
 * Drives a PianoPeer the way an app does, over TCP through a Caller, and checks the frames that
 * come back and the key strokes the piano publishes. The fixture gives its tests a new piano with
 * one app connected, and Ear collects what is played so that a test can wait for it. Frames are
 * taken in the order they arrive, so one left unread meets the next read. Other tests exercise
 * KeyStore alone, a piano restarted on its folder, and the finished program through pipes.
 */
#include "peers/piano/PianoPeer.h"
#include "peers/relay/tests/Caller.h"

#include <condition_variable>
#include <csignal>
#include <gtest/gtest.h>
#include <sys/wait.h>

using namespace peers;
using namespace QK::Piano::Communication::Models;
using T = ConInstructEnum;
namespace fs = std::filesystem;

namespace {

Instruct times(T type, std::vector<uint32_t> times) { return Instruct_Times(type, times); }
Instruct mode(WorkModeEnum mode) { return Instruct_Bytes(T::ModelChoice, Bytes{uint8_t(mode)}); }
Instruct songKeys(std::vector<PlayKey> keys) { return Instruct_PlayKeys(T::PlayKey, keys); }
std::vector<uint16_t> idsOf(const std::optional<Instruct> &frame)
{
    std::vector<uint16_t> ids;
    // A missing or unreadable frame is a non-fatal failure here: the caller goes on with an empty
    // list, which also ends the loop in ids().
    if (!frame || !Instruct_Ids::read(*frame, ids))
        ADD_FAILURE() << "no ids";
    return ids;
}
using Ids = std::vector<uint16_t>;

// The piano comes before the app because the app's initializer asks for its port, and it is
// destroyed after it. The app is optional so that a test can hang up and connect again to the same
// piano.
struct PianoTest : testing::Test {
    PianoPeer piano{PianoPeer::Options{}};
    std::optional<Caller> app{piano.port()};

    // What the piano answers next; 0 when nothing comes.
    int ask(const Instruct &frame)
    {
        // Takes whatever frame comes next as the answer, so earlier reports must have been read
        // first, or one of them is compared instead.
        app->send(frame);
        auto answer = app->next();
        return answer ? int(answer->InstructType()) : 0;
    }
    // The ids of the next frames, which may come in one or several.
    Ids ids(size_t count)
    {
        Ids all;
        while (all.size() < count) {
            auto more = idsOf(app->next());
            if (more.empty())
                break;
            // Whole frames are added, so the result can be longer than count; a comparison then
            // fails rather than hiding the surplus.
            all.insert(all.end(), more.begin(), more.end());
        }
        return all;
    }
    // The ASSERT leaves only this helper. The calling test is marked as failed but runs on.
    void choose(WorkModeEnum wanted) { ASSERT_EQ(ask(mode(wanted)), 229); }
};

/// The keys that a piano plays, as they come.
class Ear {
public:
    // The callback shares the list with the waiting test, so both sides take the lock, and each
    // play wakes the waiter to count again.
    explicit Ear(PianoPeer &piano)
        : subscription(piano.Plays.subscribe([this](const PianoPeer::Play &play) {
              std::lock_guard guard(lock);
              heard.push_back(play);
              changed.notify_all();
          }))
    {}
    // Waits up to ten seconds for count plays, then returns all that were heard and forgets them,
    // so the next call starts afresh. A release is negative: key 40 with force 300 gives 40, with
    // force 0 it gives -40. After a timeout the shorter list comes back, and with a count of 0
    // there is no wait.
    std::vector<int> keys(size_t count)
    {
        std::unique_lock guard(lock);
        changed.wait_for(guard, std::chrono::seconds(10), [&] { return heard.size() >= count; });
        std::vector<int> keys;
        for (auto &play : heard)
            keys.push_back(play.force ? play.key : -play.key);
        heard.clear();
        return keys;
    }

private:
    std::mutex lock;
    std::condition_variable changed;
    std::vector<PianoPeer::Play> heard;
    base::Subscription subscription; // last: ends first
};

// The process id in the name keeps test runs at the same time apart. Declare it before the pianos
// that use it, so that it is removed after they are gone.
struct Folder {
    fs::path path = fs::temp_directory_path() / ("qinfang-piano-" + std::to_string(::getpid()));
    ~Folder() { fs::remove_all(path); }
};
}

TEST_F(PianoTest, ConfirmsEveryRequest)
{
    // The order matters: a mode row comes before the requests that belong to that mode. The last
    // mode chosen is Acquisition, which is why PlayPause, answered above, is among the refused
    // requests below.
    struct {
        Instruct ask;
        int answer;
    } cases[] = {{mode(WorkModeEnum::AutoPlay), 229},
                 {Instruct(T::PlayKeyClear), 132},
                 {Instruct(T::PlayPause), 134},
                 {Instruct(T::PlayContiune), 138},
                 {times(T::PlaySeek, {0}), 140},
                 {Instruct(T::PlayStop), 142},
                 {mode(WorkModeEnum::LivePlay), 229},
                 {Instruct(T::LiveKeyClear), 164},
                 {times(T::LiveAlignTime, {5}), 166},
                 {times(T::LiveStart, {5}), 168},
                 {Instruct(T::LiveStop), 172},
                 {mode(WorkModeEnum::Acquisition), 229},
                 {Instruct(T::AcquisitionStart), 196},
                 {Instruct(T::AcquisitionClear), 198},
                 {Instruct(T::AcquisitionStop), 200},
                 {Instruct(T::AcquisitionAlignTime), 202},
                 {Instruct_Bytes(T::ConfigNetWork, Bytes{2, 'a', 'b', 1, 'c'}), 225},
                 {Instruct_Bytes(T::UpdateRom, Bytes{'u'}), 227},
                 {Instruct(T::VolumeControl), 233}};
    for (auto &[request, answer] : cases)
        EXPECT_EQ(ask(request), answer);

    // What it can't understand or do in its mode gets no answer, and the next request does.
    for (const Instruct &bad : std::vector<Instruct>{
             Instruct(T::PlayPause), Instruct_Bytes(T::ModelChoice, Bytes{77}),
             Instruct_Bytes(T::ConfigNetWork, Bytes{2, 'a', 'b', 9, 'c'}), Instruct_Bytes(T::PlaySeek, Bytes{1, 2, 3}),
             Instruct_Bytes(T::BaseDynamicsSet, Bytes{1}), Instruct_Bytes(T::DirectPlayKey, Bytes{90, 0, 1})})
        app->send(bad);
    // Sent after all the bad requests, so if one of them had been answered, that answer would be
    // read here instead. 258 is 1 * 256 + 2: swapped bytes would come back as 513.
    app->send(Instruct_Ids(T::DelayCheck, Ids{258}));
    EXPECT_EQ(idsOf(app->next()), Ids{258});
}

TEST_F(PianoTest, PlaysASongAndSeeksInWhatItPlayed)
{
    Ear ear(piano);
    choose(WorkModeEnum::AutoPlay);
    // The fields are id, time, key, force and length. Starting from 20 to 60 skips id 0 at time 0
    // and still plays id 2 at exactly 60, so the end is included.
    app->send(songKeys({{0, 0, 40, 300, 20}, {1, 30, 41, 300, 20}, {2, 60, 42, 300, 0}}));
    EXPECT_EQ(idsOf(app->next(T::PlayKeySaveOK)), (Ids{0, 1, 2}));
    ASSERT_EQ(ask(times(T::PlayStart, {20, 60})), 136);
    EXPECT_EQ(ids(2), (Ids{1, 2}));
    EXPECT_TRUE(app->next(T::PlayCompleted));
    EXPECT_EQ(ear.keys(2), (std::vector{41, 42}));

    // After the end: going on alone does nothing, with a seek it plays again from there.
    ASSERT_EQ(ask(Instruct(T::PlayContiune)), 138);
    // The seek goes back before the start at 20, so key 40, skipped the first time, is now heard
    // too.
    ASSERT_EQ(ask(times(T::PlaySeek, {0})), 140);
    EXPECT_TRUE(app->next(T::PlayCompleted));
    EXPECT_EQ(ear.keys(3), (std::vector{40, 41, 42}));

    // Paused it stays where it is, and lets go of the keys.
    std::atomic<int> down{0};
    // Counts keys that are down: a force above 0 adds one, a release takes one away. The
    // subscription is declared after the counter and so ends before it.
    auto moves = piano.Moves.subscribe([&](uint8_t, uint16_t force) { down += force ? 1 : -1; });
    app->send(songKeys({{0, 0, 40, 300, 60000}, {1, 60000, 41, 300, 20}}));
    app->next(T::PlayKeySaveOK);
    // The answer to the start and the report of id 0 stay unread, so the pause below is awaited by
    // its type instead of with ask().
    app->send(times(T::PlayStart, {0, 70000}));
    EXPECT_EQ(ear.keys(1), std::vector{40});
    app->send(Instruct(T::PlayPause));
    EXPECT_TRUE(app->next(T::PlayPauseOK));
    // Key 40 was to last 60000, so it is the pause that released it, and it did so before
    // confirming.
    EXPECT_EQ(down, 0);
    // Seeking while paused is confirmed but starts nothing. Only going on plays id 1, which lies
    // exactly at 60000.
    ASSERT_EQ(ask(times(T::PlaySeek, {60000})), 140);
    EXPECT_FALSE(app->next(50));
    ASSERT_EQ(ask(Instruct(T::PlayContiune)), 138);
    EXPECT_EQ(idsOf(app->next()), Ids{1});
}

TEST(KeyStore, PlayedKeysGiveTheirPlaceToNewOnes)
{
    // Filled to the brim with ids that count up and times ten apart, so id 7 is at 70. A new id is
    // then refused, while a known one is replaced in its place: id 7 moves to 71 and becomes key
    // 41.
    KeyStore store;
    for (uint32_t i = 0; i < KeyStore::Size; ++i)
        ASSERT_TRUE(store.put({uint16_t(i), i * 10, 40, 300, 5}));
    EXPECT_FALSE(store.put({20000, 200000, 40, 300, 5}));
    EXPECT_TRUE(store.put({7, 71, 41, 300, 5})); // a known id again
    // Taking ids 0 to 2 marks them as played, which makes room for exactly three new keys; the
    // fourth is refused again.
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(store.take().Id, i);
    for (uint16_t id : {20000, 20001, 20002})
        EXPECT_TRUE(store.put({id, 200000u + id, 40, 300, 5}));
    EXPECT_FALSE(store.put({20003, 300000, 40, 300, 5}));
    store.seek(0);
    EXPECT_EQ(store.next()->Id, 3);             // 0 to 2 gave their places
    EXPECT_TRUE(store.put({0, 0, 40, 300, 5})); // sent again for the replay: the last one makes room
    EXPECT_EQ(store.next()->Id, 0);
    // Id 6 is at 60 and id 7 now at 71, so the first key from 65 on is the replaced one, key 41.
    // Id 3, put again at 30, lies behind that position, so id 8 at 80 follows.
    store.seek(65);
    EXPECT_EQ(store.take().KeyId(), 41);
    EXPECT_TRUE(store.put({3, 30, 40, 300, 5}));
    EXPECT_EQ(store.next()->Id, 8); // sent late and from before the seek: not played
}

TEST_F(PianoTest, ForgetsNothingByItself)
{
    Ear ear(piano);
    choose(WorkModeEnum::AutoPlay);
    app->send(songKeys({{0, 0, 40, 300, 60000}, {1, 60000, 41, 300, 20}}));
    EXPECT_EQ(idsOf(app->next(T::PlayKeySaveOK)), (Ids{0, 1}));
    app.reset(); // not even with the next app
    app.emplace(piano.port());
    choose(WorkModeEnum::Acquisition);
    choose(WorkModeEnum::AutoPlay);
    // Nothing was sent again since the reconnect and the mode changes, so what plays here is the
    // song the first app left.
    ASSERT_EQ(ask(times(T::PlayStart, {0, 70000})), 136);
    EXPECT_EQ(ids(1), Ids{0});
    EXPECT_EQ(ear.keys(1), std::vector{40});

    std::atomic<int> ups{0};
    auto moves = piano.Moves.subscribe([&](uint8_t, uint16_t force) { ups += force == 0; });
    choose(WorkModeEnum::Connected);
    EXPECT_EQ(ups, 0) << "a key stays down until it is let go";
    choose(WorkModeEnum::AutoPlay);
    // Clearing the song is what lets go of key 40. The release has been counted by the time the
    // answer is here.
    ASSERT_EQ(ask(Instruct(T::PlayKeyClear)), 132);
    EXPECT_EQ(ups, 1);
    // With the song cleared, a start is still confirmed and completes without a play. Key 40 was
    // already taken out of the ear above, so the list must be empty.
    ASSERT_EQ(ask(times(T::PlayStart, {0, 0})), 136);
    EXPECT_TRUE(app->next(T::PlayCompleted));
    EXPECT_EQ(ear.keys(0), std::vector<int>());
}

TEST_F(PianoTest, PlaysLiveKeysAtTheirTimes)
{
    Ear ear(piano);
    choose(WorkModeEnum::LivePlay);
    // The fields are id, time, key and force, with force 0 for a release. The ids come back once
    // when the keys are stored and again when they are played.
    app->send(Instruct_LiveKeys(
        T::LiveKey, std::vector<LiveKey>{{5, 900, 39, 300}, {6, 1010, 40, 300}, {7, 1030, 40, 0}, {8, 90000, 41, 300}}));
    EXPECT_EQ(idsOf(app->next()), (Ids{5, 6, 7, 8}));
    // Sets the clock to 1000: id 5 at 900 is overdue and plays at once, 6 and 7 follow at 1010 and
    // 1030, and 8 at 90000 stays until the clock is moved there below.
    ASSERT_EQ(ask(times(T::LiveStart, {1000})), 168);
    EXPECT_EQ(ids(3), (Ids{5, 6, 7})) << "what is overdue too";
    app->send(Instruct_LiveKeys(T::LiveKey, std::vector<LiveKey>{{9, 1000, 42, 300}})); // late: at once
    EXPECT_EQ(idsOf(app->next(T::LiveKeyExecOK)), Ids{9});
    ASSERT_EQ(ask(times(T::LiveAlignTime, {90000})), 166);
    EXPECT_EQ(idsOf(app->next()), Ids{8});
    EXPECT_EQ(ear.keys(5), (std::vector{39, 40, -40, 42, 41}));
}

TEST_F(PianoTest, ReportsPlayedKeysOnItsTimeline)
{
    choose(WorkModeEnum::Acquisition);
    piano.press(10, 200); // before the start: not reported
    // Laid on the timeline before it starts. Both are reported after the start, at their own times
    // 20 and 50, and numbered from 0, so the earlier press used up no id.
    piano.pressAt(20, 40, 300);
    piano.pressAt(50, 40, 0);
    ASSERT_EQ(ask(Instruct(T::AcquisitionStart)), 196);
    std::vector<LiveKey> all;
    while (all.size() < 2) {
        auto frame = app->next();
        std::vector<LiveKey> keys;
        ASSERT_TRUE(frame && Instruct_LiveKeys::read(*frame, keys));
        all.insert(all.end(), keys.begin(), keys.end());
    }
    EXPECT_EQ(std::tuple(all[0].Id, all[0].Time, all[0].KeyId(), all[0].Dynamics), std::tuple(0, 20u, 40, 300));
    EXPECT_EQ(std::tuple(all[1].Id, all[1].Time, all[1].KeyId(), all[1].Dynamics), std::tuple(1, 50u, 40, 0));
    // Pressed without a time, so it gets the current one. That must lie between the last reported
    // key at 50 and the clock, which is asked for afterwards.
    piano.press(89, 400);
    std::vector<LiveKey> pedal;
    auto frame = app->next();
    ASSERT_TRUE(frame && Instruct_LiveKeys::read(*frame, pedal));
    std::vector<uint32_t> now;
    app->send(Instruct(T::AcquisitionAlignTime));
    frame = app->next();
    ASSERT_TRUE(frame && Instruct_Times::read(*frame, now));
    EXPECT_LE(pedal[0].Time, now[0]);
    EXPECT_GE(pedal[0].Time, 50u);
}

TEST(Piano, KeepsForcesAndComesBackWithNewFirmware)
{
    Folder folder;
    PianoPeer::Options options{.data = folder.path};
    Bytes forces(88);
    // Different values show a shifted or cut list. From i = 86 on they wrap: the last is 87 * 3 =
    // 261, stored as 5.
    for (size_t i = 0; i < forces.size(); ++i)
        forces[i] = uint8_t(i * 3);
    {
        // The inner block ends this piano before the second one opens the same folder, which
        // stands for the restart.
        PianoPeer piano(options);
        Caller app(piano.port());
        app.send(Instruct_Bytes(T::BaseDynamicsSet, forces));
        EXPECT_TRUE(app.next(T::BaseDynamicsSetOK));
        app.send(Instruct_Bytes(T::UpdateRom, Bytes{'u'}));
        EXPECT_TRUE(app.next(T::UpdateRomOK));
        app.send(Instruct_Bytes(T::ConfigNetWork, Bytes{2, 'a', 'b', 1, 'c'}));
        EXPECT_TRUE(app.next(T::ConfigNetWorkOK));
        EXPECT_EQ(piano.status().firmware[1], 1) << "not before its restart";
    }
    // Bound before the second piano exists, because the port the system picks goes into its
    // options.
    Fd udp = opened(::socket(AF_INET, SOCK_DGRAM, 0), "udp");
    auto any = addressOf("127.0.0.1", 0);
    ASSERT_EQ(::bind(udp, reinterpret_cast<sockaddr *>(&any), sizeof any), 0);
    options.announceTo = "127.0.0.1:" + std::to_string(portOf(udp));
    PianoPeer piano(options);
    Caller app(piano.port());
    app.send(Instruct(T::BaseDynamicsGet));
    auto frame = app.next();
    ASSERT_TRUE(frame);
    EXPECT_EQ(frame->ParaData(), forces);
    EXPECT_EQ(piano.status().network, "ab");

    // It announces itself while connected too, with the mode it is in.
    DiscoveryRecord record{};
    // Announcements from before the app connected may be queued first, so records are skipped
    // until the mode byte is 1, connected.
    do {
        pollfd state{udp, POLLIN, 0};
        ASSERT_EQ(::poll(&state, 1, 10000), 1);
        ASSERT_EQ(::recv(udp, record.data(), record.size(), 0), 16);
    } while (record[15] != 1);
    EXPECT_EQ(QKPiano(record).Info(), "127.0.0.1 Ver:1.2 Piano Connected");
    EXPECT_EQ(QKPiano(record).Mac(), options.mac);
}

TEST_F(PianoTest, ServesOneAppAtATimeAndTheNextAtOnce)
{
    choose(WorkModeEnum::AutoPlay);
    Caller second(piano.port());
    EXPECT_FALSE(second.next());
    EXPECT_TRUE(second.closed);
    // The piano must notice each hang-up before it judges the next caller; otherwise that one
    // would be turned away like the second app above.
    for (int i = 0; i < 20; ++i) {
        app.reset();
        app.emplace(piano.port());
        choose(WorkModeEnum::AutoPlay);
    }

    // One that takes nothing any more, as if its phone had left the network while the piano reports.
    app.reset();
    app.emplace(piano.port(), 1);
    // The answers are never read, so they pile up until the piano gives up on the connection. The
    // loop below allows it 600 * 100 ms, one minute, to return to waiting.
    for (int i = 0; i < 10000; ++i)
        app->send(Instruct_Ids(T::DelayCheck, Ids{1}));
    for (int i = 0; i < 600 && piano.mode() != WorkModeEnum::WaitConnect; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    EXPECT_EQ(piano.mode(), WorkModeEnum::WaitConnect);
}

TEST_F(PianoTest, MisbehavesWhenTold)
{
    auto check = Instruct_Ids(T::DelayCheck, Ids{1});
    piano.silent(true);
    app->send(check);
    EXPECT_FALSE(app->next(100));
    piano.silent(false);

    piano.answerLate(150);
    auto begin = std::chrono::steady_clock::now();
    app->send(check);
    EXPECT_TRUE(app->next());
    EXPECT_GE(std::chrono::steady_clock::now() - begin, std::chrono::milliseconds(150));
    piano.answerLate(0);

    // With 2 the first answer comes and the second is lost; 0 ends it.
    piano.lose(T::DelayCheck, 2);
    EXPECT_EQ(ask(check), 231);
    app->send(check);
    EXPECT_FALSE(app->next(100));
    piano.lose(T::DelayCheck, 0);

    app->received.clear();
    // Four stray bytes go ahead of the five of the answer. The app must still find the frame
    // behind them, and all nine bytes are counted.
    piano.sendRaw({1, 2, 255, 16});
    EXPECT_EQ(ask(check), 231);
    EXPECT_EQ(app->received.size(), 4u + 5u);

    // Breaks off after three of the five bytes, so no whole frame arrives. It holds for one
    // connection: the next gets a full answer, until cutOff() without a number closes it at once.
    piano.cutOff(3);
    app->received.clear();
    app->send(check);
    EXPECT_FALSE(app->next());
    EXPECT_TRUE(app->closed);
    EXPECT_EQ(app->received.size(), 3u);
    app.emplace(piano.port());
    EXPECT_EQ(ask(check), 231);
    piano.cutOff();
    EXPECT_FALSE(app->next());
    EXPECT_TRUE(app->closed);
}

// The program without a window: keys in by lines, played keys out, on when its input closes, ended by SIGTERM.
TEST(Piano, ProgramSpeaksInLines)
{
    const char *bin = std::getenv("QF_BIN");
    auto program = std::string(bin ? bin : ".") + "/qinfang-piano";
    if (::access(program.c_str(), X_OK) != 0)
        GTEST_SKIP() << "no " << program;
    int in[2], out[2];
    // Both calls return 0 on success, so the combined value is 0 only if both pipes exist.
    ASSERT_EQ(::pipe(in) | ::pipe(out), 0);
    pid_t pid = ::fork();
    if (pid == 0) {
        ::dup2(in[0], 0);
        ::dup2(out[1], 1);
        // The child must not keep in[1]: while it held a writing end of its own input, that input
        // would never end.
        for (int fd : {in[0], in[1], out[0], out[1]})
            ::close(fd);
        ::alarm(60); // a test that waits for a line in vain ends with it
        ::execl(program.c_str(), program.c_str(), "--headless", "--port", "0", "--announce", "", nullptr);
        ::_exit(127);
    }
    ::close(in[0]);
    ::close(out[1]);
    FILE *lines = ::fdopen(out[0], "r");
    // The parent has closed its copy of the writing end, so if the program dies this yields
    // "(end)" instead of waiting for ever.
    auto line = [&] {
        char text[100] = {};
        return std::string(std::fgets(text, sizeof text, lines) ? text : "(end)\n");
    };
    int port = 0;
    ASSERT_EQ(std::sscanf(line().c_str(), "ready %d", &port), 1);
    {
        Caller app{uint16_t(port)};
        EXPECT_EQ(line(), "mode 1\n");
        app.send(Instruct_Bytes(T::ModelChoice, Bytes{3}));
        EXPECT_EQ(line(), "mode 3\n");
        app.send(Instruct_Bytes(T::ConfigNetWork, Bytes{2, 'a', 27, 1, 'c'}));
        EXPECT_TRUE(line().ends_with(" wifi a \n")) << "a terminal would obey the name";
        app.send(Instruct(T::AcquisitionStart));
        ASSERT_TRUE(app.next(T::AcquisitionStartOK));
        // The first line is no command and must not stop the second from being carried out.
        std::string commands = "nonsense\nat 5 key 40 300\n";
        ASSERT_EQ(::write(in[1], commands.data(), commands.size()), ssize_t(commands.size()));
        auto frame = app.next(T::AcquisitionKey);
        ASSERT_TRUE(frame);
        // Two bytes of id, three of time, one of key and two of force, high byte first: 1 * 256 +
        // 44 = 300.
        EXPECT_EQ(frame->ParaData(), (Bytes{0, 0, 0, 0, 5, 40, 1, 44}));
        ::close(in[1]);
        app.send(Instruct_Bytes(T::ModelChoice, Bytes{2}));
        EXPECT_EQ(line(), "mode 2\n");
        app.send(songKeys({{0, 7, 41, 300, 500}}));
        app.send(times(T::PlayStart, {0, 600}));
        EXPECT_EQ(line(), "play 7 key 41 300 500\n");
    }
    EXPECT_EQ(line(), "mode 0\n");
    ::kill(pid, SIGTERM);
    // Starts as a value no clean exit gives. The program must handle SIGTERM and return 0, not be
    // killed by it.
    int status = -1;
    ASSERT_EQ(::waitpid(pid, &status, 0), pid);
    EXPECT_TRUE(WIFEXITED(status) && WEXITSTATUS(status) == 0);
    std::fclose(lines);
}
