#include "device/sensors/ConsoleReply.h"
#include "device/sensors/PianoDate.h"
#include "device/sensors/SensorPasses.h"

#include <gmock/gmock.h>

#include <random>
#include <span>

using namespace sensors;
using namespace std::string_literals;
using testing::ElementsAre;

namespace {

std::vector<std::string> repliesIn(std::string_view bytes, std::string awaited, const std::function<size_t()> &cut)
{
    ReplyReader reader;
    std::vector<std::string> told;
    while (!bytes.empty()) {
        const size_t count = std::min(cut(), bytes.size());
        reader.add(bytes.substr(0, count));
        bytes.remove_prefix(count);
        while (const auto reply = reader.next(awaited, true)) {
            if (const auto *record = std::get_if<KeyRecord>(&*reply))
                told.push_back("key " + std::to_string(record->key) + " " + std::to_string(record->value));
            else if (const auto *reading = std::get_if<ReplyReader::Reading>(&*reply))
                told.push_back(std::to_string(reading->value));
            else
                told.push_back(reply->index() == 0 ? "echo " + std::exchange(awaited, "") : "entered");
        }
        EXPECT_LT(reader.waitingBytes(), 32u);
    }
    return told;
}

TEST(BoardText, BrokenPartsCostOnlyThemselvesInEveryCut)
{
    const std::string bytes =
        "\xFB\x05\xAA\xFB\x05\xAA\x00\x01\x23\r\n\xFB\x59\xAA\0\0\0\r\n\xFB\0\xAA\0\0\0\r\nQJ12JZ+SETQJ1x2ABQJ12345AB"s;
    for (size_t size = 1; size <= bytes.size(); ++size)
        EXPECT_THAT(repliesIn(bytes, "JZ+SET", [=] { return size; }),
                    ElementsAre("key 5 291", "echo JZ+SET", "entered", "12345"));
}

TEST(BoardText, AnyBytesInAnyCutsCrashNothingAndBlockNothing)
{
    std::mt19937 random(14);
    const std::string pieces[] = {"\xFB", "\r\n", "QJ", "AB", "JZ+", "SET", "+OK",        "35000",
                                  "-",    "R1-A", "B",  ":",  "|",   ";",   "99999999999"};
    for (int round = 0; round < 400; ++round) {
        std::string bytes;
        while (bytes.size() < 1500)
            bytes += random() % 4 ? pieces[random() % std::size(pieces)] : std::string(1 + random() % 2, char(random()));
        bytes += std::string(round, round % 2 ? '7' : char(random())) + "        \xFB\x58\xAB\x00\x00\x07\r\nEnter\r\n"s;
        const auto whole = repliesIn(bytes, "JZ+B", [&] { return bytes.size(); });
        ASSERT_EQ(repliesIn(bytes, "JZ+B", [&] { return 1 + random() % 20; }), whole);
        ASSERT_EQ(whole.back(), "key 88 7");

        SensorPasses passes;
        passes.channel.write = [](const std::string &) {};
        passes.channel.restartLink = [&] { passes.linkLost(); };
        passes.select(round % 3);
        passes.start(round % 3);
        LineReader lines;
        bool entered = false;
        for (size_t at = 0, count; at < bytes.size(); at += count) {
            const std::string part = bytes.substr(at, count = 1 + random() % 20);
            passes.receive(part);
            passes.update(0.1);
            for (const std::string &line : lines.add(part))
                entered = ConsoleReply(line).entered;
        }
        ASSERT_TRUE(entered && isKey(passes.values().nowKey));
        EXPECT_FALSE(SensorCalibrationText().read(bytes));
    }
}

struct Passes : testing::Test, SensorPasses {
    std::vector<std::string> sent;
    Passes()
    {
        channel.write = [this](const std::string &command) { sent.push_back(command); };
        channel.restartLink = [this] { linkLost(); };
    }
    void echo() { receive(sent.back() + "\r\n"); }
    void read(std::vector<int> values)
    {
        std::string text;
        for (const int value : values)
            text += "QJ" + std::to_string(value) + "AB";
        receive(text);
    }
    void begin(int pass)
    {
        select(pass);
        start(pass);
        update(0.02);
        echo();
        update(0.6);
        echo();
    }
};

TEST_F(Passes, TheSixthStableReadingIsRecordedAndTheKeyWaitsForTheEcho)
{
    begin(PassA);
    read({30000, 30100, 30600, 20000, 20400, 20100, 20300, 20200, 20250, 20150, 20160, 20170, 20180, 20190});
    EXPECT_EQ(values().ADataArray[0], 20150);
    EXPECT_THAT(sent, ElementsAre("JZ+SET", "JZ+B1", "JZ+A"));
    echo();
    EXPECT_EQ(sent.back(), "JZ+OK");
    echo();
    update(0.02);
    read(std::vector(12, 20190)); // still of key 1: the board has not echoed the selection
    EXPECT_EQ(sent.back(), "JZ+B2");
    EXPECT_EQ(values().ADataArray[1], 35000);
}

TEST_F(Passes, EndBNeedsItsTravelAlsoAfterAnUnfinishedKeyOfPassA)
{
    begin(PassA);
    read({44999, 44999});
    begin(PassB);
    read(std::vector(12, 44999));
    EXPECT_EQ(holdSeconds(), -1);
    EXPECT_EQ(values().BDataArray[0], 0);
    read({45000});
    EXPECT_EQ(holdSeconds(), 5);
}

TEST_F(Passes, SensitivitiesAreRefusedWithoutBValuesAndSurviveALostLink)
{
    select(Sensitivity);
    startSensitivity();
    EXPECT_FALSE(isRunning());
    SensorCalibrationText stored = values();
    stored.ADataArray.fill(20000);
    stored.BDataArray.fill(40000);
    restore(stored);
    setLevels(2, 3);
    startSensitivity();
    update(0.02);
    echo();
    update(0.02);
    linkLost();
    for (update(0.02); isRunning(); update(0.02))
        echo();
    ASSERT_EQ(sent.size(), 180u);
    EXPECT_THAT(std::span(sent).first(4), ElementsAre("JZ+SET", "JZ+M1+A1200", "JZ+SET", "JZ+M1+A1200"));
    EXPECT_THAT(std::span(sent).last(2), ElementsAre("JZ+M88+B1800", "JZ+SET+OK"));
}

TEST_F(Passes, ALostLinkRepeatsAKeyWhoseEndWasNotEchoedButNeverOneOfAnotherPass)
{
    const auto steadyKey = [this] {
        read(std::vector(10, 30000));
        echo();
    };
    begin(PassA);
    steadyKey();
    linkLost();
    EXPECT_EQ(values().nowKey, 1);
    begin(PassA);
    for (steadyKey(); isRunning(); steadyKey()) {
        echo();
        update(0.02);
        echo();
    }
    select(PassB);
    start(PassB);
    linkLost(); // the end of key 88 still waits for its echo
    EXPECT_EQ(values().nowKey, 1);
}

TEST_F(Passes, LeavingWithoutEchoesClosesTheModeOnceAndEnds)
{
    leave();
    double seconds = 0;
    for (; !hasLeft() && seconds < 9; seconds += 0.02)
        update(0.02);
    EXPECT_NEAR(seconds, 2.5, 0.07);
    EXPECT_EQ(std::ranges::count(sent, "JZ+SET+OK"), 1);
}

TEST(ConsoleReplies, GoToTheKeyThatWasAskedFor)
{
    const ConsoleReply reply("JZ+A+OK"), read("R12-A35000-B60000-MA750-M");
    EXPECT_TRUE(reply.message == "A端校准完成" && reply.wantsRead);
    EXPECT_TRUE(read.sensitivities->a == "750" && read.sensitivities->b.empty());
    AskedKeys asked;
    for (const int key : {3, 7, 12})
        asked.ask(key, 0);
    EXPECT_EQ(asked.answered({}, 1, 50), 3);
    EXPECT_EQ(asked.answered(read.sensitivities->key, 1, 50), 12); // the command for key 7 was lost
    EXPECT_EQ(asked.answered({}, 1, 50), 50);
}

TEST(PianoDateFile, ABadLineEndsTheReading)
{
    const auto table = PianoDate::read("5 120.5\r\n\r\n6 x\r\n7 3\r\n");
    EXPECT_FALSE(table.isWhole);
    EXPECT_THAT(std::span(table.values).subspan(5, 3), ElementsAre(120.5f, 0, 0));
    EXPECT_EQ(PianoDate::read(table.write()).values, table.values);
    EXPECT_FALSE(PianoDate::read("88 1").isWhole);
}

}
