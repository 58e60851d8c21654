#include "piano/LiveFile.h"
#include "piano/Models.h"
#include "piano/PlayData.h"
#include "piano/PlayData_Old.h"
#include "piano/PlayFile.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

using namespace QK::Piano::Communication::Models;
using Type = ConInstructEnum;

static Bytes hex(std::string_view text) { return ByteTools::GetBytes(text, " ", 16); }
static std::string hex(ByteView bytes)
{
    std::string text = ByteTools::GetString(bytes, " ", 16);
    std::string padded;
    for (size_t at = 0; at < text.size();) {
        size_t end = std::min(text.find(' ', at), text.size());
        padded += (padded.empty() ? "" : " ") + std::string(2 - (end - at), '0') + text.substr(at, end - at);
        at = end + 1;
    }
    return padded;
}

template <class F> static std::string errorOf(F f)
{
    try {
        f();
    } catch (const std::exception &e) {
        return e.what();
    }
    return "";
}

TEST(ByteTools, NumbersAndTexts)
{
    EXPECT_EQ(hex(ByteTools::GetBytes(uint16_t(4660))), "12 34");
    EXPECT_EQ(hex(ByteTools::GetBytes(int32_t(-2))), "FF FF FF FE");
    EXPECT_EQ(hex(ByteTools::GetBytes(uint64_t(1) << 56 | 5)), "01 00 00 00 00 00 00 05");
    EXPECT_EQ(ByteTools::GetBytes("1;;2,255", ";,", 10), (Bytes{1, 2, 255}));
    EXPECT_THROW(ByteTools::GetBytes("256", ",", 10), std::invalid_argument);
    EXPECT_EQ(ByteTools::GetString(Bytes{1, 171}, "-", 16), "1-AB");
    EXPECT_EQ(ByteTools::GetString(Bytes{1, 171}, "-", 10, 3), "001-171");
    EXPECT_EQ(ByteTools::VersionTostr(Bytes{1, 12}), "1.12");

    EXPECT_EQ(ByteTools::MacBytesToStr(hex("0A 1B 2C 3D 4E 5F")), "0A:0A:1B:2C:3D:4E");
    for (auto text : {"0a-1b-2c-3d-4e-5f", "0A:1B:2C:3D:4E:5F"})
        EXPECT_EQ(hex(ByteTools::GetMacBytes(text)), "0A 1B 2C 3D 4E 5F");
    for (auto text : {"0A:1B:2C", "0A:1B:2C:3D:4E:5G", ""})
        EXPECT_EQ(errorOf([&] { ByteTools::GetMacBytes(text); }), "错误的MAC地址格式");
    EXPECT_EQ(hex(ByteTools::GetIPBytes("192..168.1.5")), "C0 A8 01 05");
    EXPECT_EQ(errorOf([] { ByteTools::GetIPBytes("192.168..1"); }), "错误的IP地址格式");
    EXPECT_THROW(ByteTools::GetIPBytes("192.168.1.256"), std::invalid_argument);
}

TEST(Keys, Records)
{
    struct {
        PlayKey key;
        const char *bytes;
    } cases[] = {{{7, 291, 40, 300, 500}, "00 07 00 01 23 28 01 2C 01 F4"},
                 {{1, (1 << 24) + 5, 89, 1, 2}, "00 01 00 00 05 59 00 01 00 02"}};
    for (auto &[key, bytes] : cases) {
        Bytes written(12);
        key.WriteBytes(written, 2);
        EXPECT_EQ(hex(written), "00 00 " + std::string(bytes));
        EXPECT_EQ(errorOf([&, &key = key] { key.WriteBytes(written, 3); }), "超过byte[]的索引");
        EXPECT_THROW(PlayKey(written, 3), std::out_of_range);
    }
    Bytes bytes = hex(cases[0].bytes);
    PlayKey key(bytes, 0);
    EXPECT_EQ(std::tuple(key.Id, key.Time, key.KeyId(), key.Dynamics, key.Length), std::tuple(7, 291u, 40, 300, 500));
    EXPECT_EQ(PlayKey(bytes, 0, -250).Time, 41u);
    EXPECT_EQ(PlayKey(bytes, 0, -292).Time, 0u);

    key.KeyId(89);
    EXPECT_EQ(errorOf([&] { key.KeyId(90); }), "按键超过范围");
    EXPECT_EQ(key.KeyId(), 89);
    bytes[5] = 90;
    EXPECT_EQ(errorOf([&] { LiveKey(bytes, 0); }), "按键超过范围");
}

TEST(Piano, Descriptor)
{
    DiscoveryRecord record;
    std::ranges::copy(hex("51 4B 0A 1B 2C 3D 4E 5F C0 A8 01 14 01 02 01 01"), record.begin());
    QKPiano piano(record);
    EXPECT_EQ(piano.Info(), "192.168.1.20 Ver:1.2 ElectronicalPiano Connected");
    EXPECT_EQ(piano.Port(), 5078);
    EXPECT_EQ(piano.Record(), record);
    struct {
        uint8_t type, mode;
        PianoTypeEnum wantType;
        WorkModeEnum wantMode;
    } cases[] = {{7, 6, PianoTypeEnum::UnknownPiano, WorkModeEnum::Unknown},
                 {2, 128, PianoTypeEnum::Piano, WorkModeEnum::ConfigNetWork}};
    for (auto &c : cases) {
        record[14] = c.type;
        record[15] = c.mode;
        EXPECT_EQ(QKPiano(record).PianoType(), c.wantType);
        EXPECT_EQ(QKPiano(record).WorkMode, c.wantMode);
    }
    EXPECT_EQ(QKPiano().Info(), "192.168.10.1 Ver:1.1 UnknownPiano ConfigNetWork");
}

TEST(Frames, PayloadsAndTheirLimits)
{
    EXPECT_EQ(hex(Instruct(Type::PlayPause).InstructData()), "FF 85 00");
    EXPECT_EQ(hex(Instruct_Bytes(Type::ModelChoice, Bytes{2}).InstructData()), "FF E4 01 02");
    EXPECT_EQ(hex(Instruct_Ids(Type::DelayCheck, std::array<uint16_t, 1>{258}).InstructData()), "FF E6 02 01 02");
    EXPECT_EQ(hex(Instruct_Times(Type::PlaySeek, std::array{9500u}).InstructData()), "FF 8B 04 00 00 25 1C");

    struct {
        const char *error;
        size_t most, size;
        std::function<Instruct(size_t)> make;
    } cases[] = {
        {"数据总长度不能超过250", 250, 1, [](size_t n) { return Instruct_Bytes(Type::UpdateRom, Bytes(n)); }},
        {"数据总长度不能超过250", 125, 2, [](size_t n) { return Instruct_Ids(Type::DelayCheck, std::vector<uint16_t>(n)); }},
        {"数据总长度不能超过250", 62, 4, [](size_t n) { return Instruct_Times(Type::PlaySeek, std::vector<uint32_t>(n)); }},
        {"参数总长度不能超过255", 85, 3, [](size_t n) { return Instruct_Keys(Type::DirectPlayKey, std::vector<Key>(n)); }},
        {"数据总长度不能超过250", 31, 8, [](size_t n) { return Instruct_LiveKeys(Type::LiveKey, std::vector<LiveKey>(n)); }},
        {"参数总长度不能超过255", 25, 10, [](size_t n) { return Instruct_PlayKeys(Type::PlayKey, std::vector<PlayKey>(n)); }},
    };
    for (auto &c : cases) {
        EXPECT_EQ(c.make(c.most).InstructData().size(), 3 + c.most * c.size);
        EXPECT_EQ(errorOf([&] { c.make(c.most + 1); }), c.error);
    }

    std::vector<Key> keys;
    EXPECT_TRUE(Instruct_Keys::read(Instruct(hex("FF 91 06 28 01 2C 29 FF FF"), 0), keys));
    ASSERT_EQ(keys.size(), 2u);
    EXPECT_EQ(keys[1].KeyId(), 41);
    EXPECT_EQ(keys[1].Dynamics, 0xFFFF);
    EXPECT_FALSE(Instruct_Keys::read(Instruct(hex("FF 91 07 28 01 2C 29 FF FF 01"), 0), keys));
    std::vector<LiveKey> live;
    EXPECT_TRUE(Instruct_LiveKeys::read(Instruct_Bytes(Type::AcquisitionKey, Bytes(16)), live));
    EXPECT_EQ(live.size(), 2u);
    EXPECT_FALSE(Instruct_LiveKeys::read(Instruct_Bytes(Type::AcquisitionKey, Bytes(12)), live));
    EXPECT_THROW(Instruct(hex("FF 81 02 00"), 0), std::out_of_range);
}

TEST(FrameCutter, Streams)
{
    struct {
        std::vector<const char *> chunks;
        std::vector<std::string> frames;
    } cases[] = {
        {{"FF 81 00 FF 82 00"}, {"FF 81 00", "FF 82 00"}},
        {{"00 00 FF 81 00"}, {"FF 81 00"}},
        {{"FF 10 00 FF 81 00"}, {"FF 81 00"}},
        {{"FF", "80", "0A 01 02 03 04 05", "06 07 08 09 0A"}, {"FF 80 0A 01 02 03 04 05 06 07 08 09 0A"}},
        {{"FF 80 0A 01 02 03 04 05"}, {}},
        {{"FF FF 81 00", "12 34"}, {"FF 81 00"}},
        // a frame inside a payload that is still arriving
        {{"FF 80 04 FF 85 00", "01"}, {"FF 80 04 FF 85 00 01"}},
    };
    for (auto &c : cases) {
        FrameCutter cutter;
        std::vector<std::string> frames;
        for (auto chunk : c.chunks)
            cutter.feed(hex(chunk), [&](const Instruct &frame) { frames.push_back(hex(frame.InstructData())); });
        EXPECT_EQ(frames, c.frames) << c.chunks[0];
    }
}

// Frames between noise without head bytes come through whole, however the stream is cut; and nothing that any
// bytes can say does harm.
TEST(FrameCutter, AnyBytesAnyCuts)
{
    std::mt19937 random(20240607);
    auto upTo = [&](int n) { return int(random() % unsigned(n + 1)); };
    auto feed = [&](const Bytes &stream, auto onFrame) {
        FrameCutter cutter;
        for (size_t at = 0; at < stream.size();) {
            size_t size = std::min<size_t>(1 + size_t(upTo(upTo(3) ? 20 : 3000)), stream.size() - at);
            cutter.feed(ByteView(stream).subspan(at, size), onFrame);
            at += size;
        }
    };
    for (int round = 0; round < 400; ++round) {
        Bytes stream;
        std::vector<Bytes> sent, got;
        for (int i = upTo(200); i > 0; --i) {
            for (int n = upTo(1) * upTo(9); n > 0; --n)
                stream.push_back(uint8_t(upTo(254)));
            uint8_t type;
            do
                type = uint8_t(upTo(255));
            while (!isDefined(type));
            Bytes para(size_t(upTo(255)));
            std::ranges::generate(para, [&] { return uint8_t(upTo(3) ? upTo(255) : 255); });
            Bytes frame{Instruct::HEAD, type, uint8_t(para.size())};
            frame.insert(frame.end(), para.begin(), para.end());
            stream.insert(stream.end(), frame.begin(), frame.end());
            sent.push_back(frame);
        }
        feed(stream, [&](const Instruct &frame) { got.push_back(frame.InstructData()); });
        ASSERT_EQ(got, sent) << "round " << round;

        Bytes noise(20000);
        std::ranges::generate(noise, [&] { return uint8_t(upTo(2) ? upTo(255) : 255); });
        feed(noise, [](const Instruct &frame) {
            if (!isDefined(uint8_t(frame.InstructType())))
                throw std::logic_error("undefined type");
        });
    }
}

TEST(KeyFiles, RecordsBackToBack)
{
    std::vector<PlayKey> keys{{0, 0, 1, 2, 500}, {1, 1200, 3, 4, 300}};
    Bytes bytes = PlayFile::GetPlayDatas(keys);
    EXPECT_EQ(bytes.size(), 20u);
    bytes.resize(25);
    auto read = PlayFile::GetPlayKeys(bytes, -200);
    ASSERT_EQ(read.size(), 2u);
    EXPECT_EQ(std::pair(read[0].Time, read[1].Time), std::pair(0u, 1000u));
    PlayData data(keys);
    EXPECT_EQ(data.playlen, 1500u);
    data.GetPlayKeys(bytes, 1000);
    EXPECT_EQ(std::pair(data.playKeys.size(), data.playlen), std::pair(size_t(4), 2500u));
    EXPECT_EQ(PlayData().playlen, 0u);

    std::vector<LiveKey> live;
    for (uint16_t i = 0; i < 5; ++i)
        live.emplace_back(i, i * 100, 40 + i, 300);
    EXPECT_EQ(LiveFile::GetLiveDatas(live, 3).size(), 16u);
    Bytes two = LiveFile::GetLiveDatas(live, 3);
    two.resize(20);
    live = LiveFile::GetLiveKeys(two, std::move(live));
    ASSERT_EQ(live.size(), 7u);
    EXPECT_EQ(live[6].Id, 4);
}

static std::string line(std::string head, std::vector<std::string> codes)
{
    for (auto &code : codes)
        head += code;
    return head + std::string(78 - head.size(), '0') + "ZY";
}

TEST(KeyFiles, OlderSongText)
{
    using Keys = std::vector<std::array<int, 5>>; // id, time, key, force, length
    struct {
        const char *what;
        std::vector<std::string> lines;
        Keys keys;
    } cases[] = {
        {"force is turned round, silent keys fall out",
         {line("ZD0001001000", {"40001000250", "41000000000"})},
         {{0, 1000, 40, 401, 250}}},
        {"pedal down and up",
         {line("ZC0001002000", {"89000640000"}), line("ZD0002003500", {"89000000000"})},
         {{0, 2000, 89, 64, 1500}}},
        {"pedal held to the last line",
         {line("ZD0001002000", {"89000640000"}), line("ZD0002009000", {"01005000100"})},
         {{0, 2000, 89, 64, 7000}, {1, 9000, 1, 1, 100}}},
        {"wrong lines are skipped, ids run on",
         {line("ZD0001000010", {"10000010005", "11000010005"}), line("ZD0002000020", {"12000010005"}) + "0",
          line("ZX0002000020", {"12000010005"}), line("ZDabcd000020", {"12000010005"}),
          line("ZD0003000030", {"13000010005", "1400001xxxx", "15000010005"})},
         {{0, 10, 10, 500, 5}, {1, 10, 11, 500, 5}, {2, 30, 13, 500, 5}}},
    };
    for (auto &c : cases) {
        Keys keys;
        for (auto &key : PlayFile::GetPlayDataByOldText(c.lines))
            keys.push_back({key.Id, int(key.Time), key.KeyId(), key.Dynamics, key.Length});
        EXPECT_EQ(keys, c.keys) << c.what;
    }
    std::vector bad{line("ZD0001000010", {"90000010005"})};
    EXPECT_EQ(errorOf([&] { PlayFile::GetPlayDataByOldText(bad); }), "按键超过范围");
}
