#include "piano/Models.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <cstring>
#include <stdexcept>

namespace QK::Piano::Communication::Models {

namespace {

template <class T> void put(uint8_t *at, T value, size_t bytes = sizeof(T))
{
    for (size_t i = bytes; i-- > 0; value = T(value >> 8))
        at[i] = uint8_t(value);
}

template <class T> T get(const uint8_t *at, size_t bytes = sizeof(T))
{
    T value = 0;
    for (size_t i = 0; i < bytes; ++i)
        value = T(value << 8 | at[i]);
    return value;
}

template <class T> Bytes bytesOf(T value)
{
    Bytes bytes(sizeof value);
    put(bytes.data(), value);
    return bytes;
}

const uint8_t *record(ByteView data, size_t startpoint, size_t size)
{
    if (startpoint > data.size() || data.size() - startpoint < size)
        throw std::out_of_range("key record runs past the end of its data");
    return data.data() + startpoint;
}

uint8_t *room(std::span<uint8_t> data, size_t startpoint, size_t size)
{
    if (startpoint > data.size() || data.size() - startpoint < size)
        throw std::invalid_argument("超过byte[]的索引");
    return data.data() + startpoint;
}

uint8_t parseByte(std::string_view text, int base)
{
    uint8_t value = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value, base);
    if (error != std::errc() || end != text.data() + text.size())
        throw std::invalid_argument("not a byte: " + std::string(text));
    return value;
}

template <class T> void append(std::string &text, T value, int base, size_t digits = 0)
{
    char buffer[16];
    auto end = std::to_chars(buffer, buffer + sizeof buffer, value, base).ptr;
    std::transform(buffer, end, buffer, [](char c) { return c >= 'a' ? char(c - 'a' + 'A') : c; });
    size_t length = size_t(end - buffer);
    text.append(digits > length ? digits - length : 0, '0').append(buffer, length);
}

std::string hexPairs(ByteView bytes, char between)
{
    std::string text;
    for (uint8_t byte : bytes) {
        if (!text.empty())
            text += between;
        append(text, byte, 16, 2);
    }
    return text;
}

template <class Item, class Write>
Bytes payload(std::span<const Item> items, size_t itemSize, size_t most, const char *tooMany, Write write)
{
    if (items.size() > most)
        throw std::invalid_argument(tooMany);
    Bytes para(items.size() * itemSize);
    for (size_t i = 0; i < items.size(); ++i)
        write(items[i], std::span(para).subspan(i * itemSize, itemSize));
    return para;
}

template <class KeyType> Bytes keyPayload(std::span<const KeyType> keys, size_t most, const char *tooMany)
{
    return payload(keys, KeyType::LENGHT, most, tooMany,
                   [](const KeyType &key, std::span<uint8_t> at) { key.WriteBytes(at, 0); });
}

template <class Item, class Read> bool readItems(const Instruct &frame, std::vector<Item> &items, size_t itemSize, Read read)
{
    const Bytes &para = frame.ParaData();
    if (para.size() % itemSize != 0)
        return false;
    items.clear();
    items.reserve(para.size() / itemSize);
    for (size_t at = 0; at < para.size(); at += itemSize)
        items.push_back(read(para, at));
    return true;
}

template <class KeyType> bool readKeys(const Instruct &frame, std::vector<KeyType> &keys)
{
    return readItems(frame, keys, KeyType::LENGHT, [](const Bytes &para, size_t at) { return KeyType(para, at); });
}

constexpr char over250[] = "数据总长度不能超过250";
constexpr char over255[] = "参数总长度不能超过255";

}

const char *nameOf(PianoTypeEnum type)
{
    switch (type) {
    case PianoTypeEnum::ElectronicalPiano: return "ElectronicalPiano";
    case PianoTypeEnum::Piano: return "Piano";
    case PianoTypeEnum::UnknownPiano: break;
    }
    return "UnknownPiano";
}

const char *nameOf(WorkModeEnum mode)
{
    switch (mode) {
    case WorkModeEnum::WaitConnect: return "WaitConnect";
    case WorkModeEnum::Connected: return "Connected";
    case WorkModeEnum::AutoPlay: return "AutoPlay";
    case WorkModeEnum::Acquisition: return "Acquisition";
    case WorkModeEnum::LivePlay: return "LivePlay";
    case WorkModeEnum::DirectPlay: return "DirectPlay";
    case WorkModeEnum::ConfigNetWork: return "ConfigNetWork";
    case WorkModeEnum::Unknown: break;
    }
    return "Unknown";
}

Bytes ByteTools::GetBytes(uint16_t value) { return bytesOf(value); }
Bytes ByteTools::GetBytes(uint32_t value) { return bytesOf(value); }
Bytes ByteTools::GetBytes(uint64_t value) { return bytesOf(value); }

Bytes &ByteTools::AutoReverse(Bytes &bytes)
{
    if constexpr (std::endian::native == std::endian::little)
        std::ranges::reverse(bytes);
    return bytes;
}

Bytes ByteTools::GetBytes(std::string_view str, std::string_view splitstr, int system)
{
    if (system != 2 && system != 8 && system != 10 && system != 16)
        throw std::invalid_argument("number base must be 2, 8, 10 or 16");
    Bytes bytes;
    for (size_t at = 0; (at = str.find_first_not_of(splitstr, at)) != str.npos;) {
        size_t end = std::min(str.find_first_of(splitstr, at), str.size());
        bytes.push_back(parseByte(str.substr(at, end - at), system));
        at = end;
    }
    return bytes;
}

std::string ByteTools::GetString(ByteView bytes, std::string_view splitstr, int system, int d_length)
{
    std::string text;
    for (size_t i = 0; i < bytes.size(); ++i) {
        if (i > 0)
            text += splitstr;
        if (system == 16)
            append(text, bytes[i], 16);
        else if (system == 10)
            append(text, bytes[i], 10, size_t(std::max(d_length, 0)));
    }
    return text;
}

std::string ByteTools::VersionTostr(ByteView bytes) { return GetString({record(bytes, 0, 2), 2}, ".", 10); }

std::string ByteTools::MacBytesToStr(ByteView macbytes)
{
    if (macbytes.size() != 6)
        throw std::invalid_argument("错误的MAC地址格式");
    return hexPairs(std::array{macbytes[0], macbytes[0], macbytes[1], macbytes[2], macbytes[3], macbytes[4]}, ':');
}

std::string ByteTools::IPBytesToStr(ByteView ipbytes)
{
    if (ipbytes.size() != 4)
        throw std::invalid_argument("错误的IP地址格式");
    return GetString(ipbytes, ".", 10);
}

std::array<uint8_t, 6> ByteTools::GetMacBytes(std::string_view mac)
{
    std::string digits;
    std::copy_if(mac.begin(), mac.end(), std::back_inserter(digits), [](char c) { return !std::strchr(":- \t\r\n", c); });
    if (digits.size() != 12 || digits.find_first_not_of("0123456789abcdefABCDEF") != digits.npos)
        throw std::invalid_argument("错误的MAC地址格式");
    std::array<uint8_t, 6> bytes;
    for (size_t i = 0; i < bytes.size(); ++i)
        bytes[i] = parseByte(std::string_view(digits).substr(2 * i, 2), 16);
    return bytes;
}

std::array<uint8_t, 4> ByteTools::GetIPBytes(std::string_view ipv4)
{
    Bytes parts = GetBytes(ipv4, ".", 10);
    if (parts.size() != 4)
        throw std::invalid_argument("错误的IP地址格式");
    return {parts[0], parts[1], parts[2], parts[3]};
}

Key::Key(uint8_t keyId, uint16_t dynamics) : Dynamics(dynamics) { KeyId(keyId); }

Key::Key(ByteView data, size_t startpoint)
{
    auto *at = record(data, startpoint, LENGHT);
    KeyId(at[0]);
    Dynamics = get<uint16_t>(at + 1);
}

void Key::KeyId(uint8_t value)
{
    if (value >= 90)
        throw std::invalid_argument("按键超过范围");
    keyId = value;
}

void Key::WriteBytes(std::span<uint8_t> data, size_t startpoint) const
{
    auto *at = room(data, startpoint, LENGHT);
    at[0] = keyId;
    put(at + 1, Dynamics);
}

LiveKey::LiveKey(uint16_t id, uint32_t time, uint8_t keyId, uint16_t dynamics) : Key(keyId, dynamics), Id(id), Time(time) {}

LiveKey::LiveKey(ByteView data, size_t startpoint) : Key(data, startpoint + 5)
{
    auto *at = record(data, startpoint, LENGHT);
    Id = get<uint16_t>(at);
    Time = get<uint32_t>(at + 2, 3);
}

void LiveKey::WriteBytes(std::span<uint8_t> data, size_t startpoint) const
{
    auto *at = room(data, startpoint, LENGHT);
    put(at, Id);
    put(at + 2, Time, 3);
    Key::WriteBytes(data, startpoint + 5);
}

PlayKey::PlayKey(uint16_t id, uint32_t time, uint8_t keyId, uint16_t dynamics, uint16_t length)
    : Key(keyId, dynamics), Id(id), Time(time), Length(length)
{}

PlayKey::PlayKey(ByteView data, size_t startpoint, int32_t timeDelay) : Key(data, startpoint + 5)
{
    auto *at = record(data, startpoint, LENGHT);
    Id = get<uint16_t>(at);
    Time = uint32_t(std::max<int64_t>(int64_t(get<uint32_t>(at + 2, 3)) + timeDelay, 0));
    Length = get<uint16_t>(at + 8);
}

void PlayKey::WriteBytes(std::span<uint8_t> data, size_t startpoint) const
{
    auto *at = room(data, startpoint, LENGHT);
    put(at, Id);
    put(at + 2, Time, 3);
    Key::WriteBytes(data, startpoint + 5);
    put(at + 8, Length);
}

QKPiano::QKPiano() : QKPiano({1, 1}, PianoTypeEnum::UnknownPiano, {1, 1, 1, 1, 1, 1}, {192, 168, 10, 1}, DefaultPort)
{
    WorkMode = WorkModeEnum::ConfigNetWork;
}

QKPiano::QKPiano(const DiscoveryRecord &data)
{
    std::copy_n(data.begin() + 2, 6, mac.begin());
    std::copy_n(data.begin() + 8, 4, ip.begin());
    std::copy_n(data.begin() + 12, 2, firmwareVersion.begin());
    pianoType = data[14] <= 2 ? PianoTypeEnum(data[14]) : PianoTypeEnum::UnknownPiano;
    WorkMode = data[15] <= 5 || data[15] == 128 ? WorkModeEnum(data[15]) : WorkModeEnum::Unknown;
}

QKPiano::QKPiano(std::array<uint8_t, 2> firmwareVersion, PianoTypeEnum pianoType, std::array<uint8_t, 6> mac,
                 std::array<uint8_t, 4> ip, uint16_t port)
    : mac(mac), ip(ip), firmwareVersion(firmwareVersion), pianoType(pianoType), port(port)
{}

std::string QKPiano::WholeMacStr() const { return hexPairs(mac, '-'); }

std::string QKPiano::Info() const
{
    return IPStr() + " Ver:" + FirmwareVersionStr() + " " + nameOf(pianoType) + " " + nameOf(WorkMode);
}

DiscoveryRecord QKPiano::Record() const
{
    DiscoveryRecord data{'Q', 'K'};
    std::copy(mac.begin(), mac.end(), data.begin() + 2);
    std::copy(ip.begin(), ip.end(), data.begin() + 8);
    std::copy(firmwareVersion.begin(), firmwareVersion.end(), data.begin() + 12);
    data[14] = uint8_t(pianoType);
    data[15] = uint8_t(WorkMode);
    return data;
}

bool isDefined(uint8_t type)
{
    return (type >= 128 && type <= 145) || (type >= 160 && type <= 174) || (type >= 192 && type <= 202)
           || (type >= 224 && type <= 237) || type == 250 || (type >= 252 && type <= 254);
}

Instruct::Instruct(ByteView bytes, size_t startpos)
{
    auto *head = record(bytes, startpos, HEADLENGHT);
    auto *from = record(bytes, startpos + HEADLENGHT, head[2]);
    type = ConInstructEnum(head[1]);
    para.assign(from, from + head[2]);
}

Bytes Instruct::InstructData() const
{
    Bytes data(HEADLENGHT + para.size());
    data[0] = HEAD;
    data[1] = uint8_t(type);
    data[2] = uint8_t(para.size());
    std::copy(para.begin(), para.end(), data.begin() + HEADLENGHT);
    return data;
}

Instruct_Bytes::Instruct_Bytes(ConInstructEnum type, ByteView bytes)
    : Instruct(type, payload(bytes, 1, 250, over250, [](uint8_t byte, std::span<uint8_t> at) { at[0] = byte; }))
{}

bool Instruct_Bytes::read(const Instruct &frame, Bytes &bytes)
{
    bytes = frame.ParaData();
    return true;
}

Instruct_Ids::Instruct_Ids(ConInstructEnum type, std::span<const uint16_t> ids)
    : Instruct(type, payload(ids, 2, 125, over250, [](uint16_t id, std::span<uint8_t> at) { put(at.data(), id); }))
{}

bool Instruct_Ids::read(const Instruct &frame, std::vector<uint16_t> &ids)
{
    return readItems(frame, ids, 2, [](const Bytes &para, size_t at) { return get<uint16_t>(&para[at]); });
}

Instruct_Times::Instruct_Times(ConInstructEnum type, std::span<const uint32_t> times)
    : Instruct(type, payload(times, 4, 62, over250, [](uint32_t time, std::span<uint8_t> at) { put(at.data(), time); }))
{}

bool Instruct_Times::read(const Instruct &frame, std::vector<uint32_t> &times)
{
    return readItems(frame, times, 4, [](const Bytes &para, size_t at) { return get<uint32_t>(&para[at]); });
}

Instruct_Keys::Instruct_Keys(ConInstructEnum type, std::span<const Key> keys) : Instruct(type, keyPayload(keys, 85, over255)) {}

bool Instruct_Keys::read(const Instruct &frame, std::vector<Key> &keys) { return readKeys(frame, keys); }

Instruct_LiveKeys::Instruct_LiveKeys(ConInstructEnum type, std::span<const LiveKey> keys)
    : Instruct(type, keyPayload(keys, 31, over250))
{}

bool Instruct_LiveKeys::read(const Instruct &frame, std::vector<LiveKey> &keys) { return readKeys(frame, keys); }

Instruct_PlayKeys::Instruct_PlayKeys(ConInstructEnum type, std::span<const PlayKey> keys)
    : Instruct(type, keyPayload(keys, 25, over255))
{}

bool Instruct_PlayKeys::read(const Instruct &frame, std::vector<PlayKey> &keys) { return readKeys(frame, keys); }

size_t FrameCutter::next(size_t &at) const
{
    while (at < pending.size()) {
        auto *head = static_cast<const uint8_t *>(std::memchr(pending.data() + at, Instruct::HEAD, pending.size() - at));
        if (!head) {
            at = pending.size();
            return 0;
        }
        at = size_t(head - pending.data());
        size_t there = pending.size() - at;
        if (there >= 2 && !isDefined(pending[at + 1])) {
            ++at;
            continue;
        }
        if (there < Instruct::HEADLENGHT || there < Instruct::HEADLENGHT + pending[at + 2])
            return 0;
        return Instruct::HEADLENGHT + pending[at + 2];
    }
    return 0;
}

}
