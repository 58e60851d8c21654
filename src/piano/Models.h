#pragma once
// What travels between app, piano and relay: key records, instruct frames, piano descriptors.
// All integers on the wire are big-endian.
#include <array>
#include <chrono>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace QK::Piano::Communication::Models {

using Bytes = std::vector<uint8_t>;
using ByteView = std::span<const uint8_t>;

enum class PianoTypeEnum : int { UnknownPiano = 0, ElectronicalPiano = 1, Piano = 2 };

enum class WorkModeEnum : int {
    WaitConnect = 0, // no piano connected
    Connected = 1,   // connected, no work mode chosen
    AutoPlay = 2,    // the piano plays a song streamed to it
    Acquisition = 3, // the piano reports the keys played on it
    LivePlay = 4,    // the piano plays keys streamed live
    DirectPlay = 5,  // the piano sounds single keys at once
    ConfigNetWork = 128,
    Unknown = 255
};
const char *nameOf(PianoTypeEnum type);
const char *nameOf(WorkModeEnum mode);

/// Big-endian integers and the text forms of addresses. Argument errors are std::invalid_argument.
struct ByteTools {
    static Bytes GetBytes(uint16_t value);
    static Bytes GetBytes(int16_t value) { return GetBytes(uint16_t(value)); }
    static Bytes GetBytes(uint32_t value);
    static Bytes GetBytes(int32_t value) { return GetBytes(uint32_t(value)); }
    static Bytes GetBytes(uint64_t value);
    static Bytes GetBytes(int64_t value) { return GetBytes(uint64_t(value)); }
    /// From the host's order of bytes to that of the wire, or back, in place.
    static Bytes &AutoReverse(Bytes &bytes);
    /// Splits at every character of splitstr, drops empty parts, parses each as a byte in base 2, 8, 10 or 16.
    static Bytes GetBytes(std::string_view str, std::string_view splitstr, int system);
    static std::string GetString(ByteView bytes, std::string_view splitstr, int system, int d_length = 0);
    static std::string VersionTostr(ByteView bytes);
    /// The first byte twice and the sixth not at all: stored per-piano data is found under exactly this text.
    static std::string MacBytesToStr(ByteView macbytes);
    static std::string IPBytesToStr(ByteView ipbytes);
    static std::array<uint8_t, 6> GetMacBytes(std::string_view mac);
    static std::array<uint8_t, 4> GetIPBytes(std::string_view ipv4);
};

constexpr int PedalKey = 89; // the sustain pedal's number

/// A key and its force. Key numbers: 1 to 88, and PedalKey.
class Key {
public:
    static constexpr size_t LENGHT = 3;
    Key() = default;
    Key(uint8_t keyId, uint16_t dynamics);
    /// Reads a record; one that runs past the end throws std::out_of_range.
    Key(ByteView data, size_t startpoint);
    uint8_t KeyId() const { return keyId; }
    void KeyId(uint8_t value); // 90 and above: "按键超过范围"
    /// Too little room from startpoint on: "超过byte[]的索引".
    void WriteBytes(std::span<uint8_t> data, size_t startpoint) const;

    uint16_t Dynamics = 0;

private:
    uint8_t keyId = 0;
};

/// A played key.
class LiveKey : public Key {
public:
    static constexpr size_t LENGHT = 8;
    LiveKey() = default;
    LiveKey(uint16_t id, uint32_t time, uint8_t keyId, uint16_t dynamics);
    LiveKey(ByteView data, size_t startpoint);
    void WriteBytes(std::span<uint8_t> data, size_t startpoint) const;

    uint16_t Id = 0;
    uint32_t Time = 0;                        // ms on the stream's timeline; 24 bits travel
    uint32_t PressTime = 0, UpspringTime = 0; // free for the owner, never on the wire
};

/// A key of a song.
class PlayKey : public Key {
public:
    static constexpr size_t LENGHT = 10;
    PlayKey() = default;
    PlayKey(uint16_t id, uint32_t time, uint8_t keyId, uint16_t dynamics, uint16_t length);
    /// timeDelay (ms) shifts the key; a time that would lie before zero becomes zero.
    PlayKey(ByteView data, size_t startpoint, int32_t timeDelay = 0);
    void WriteBytes(std::span<uint8_t> data, size_t startpoint) const;

    uint16_t Id = 0;
    uint32_t Time = 0;   // ms from the song's start; 24 bits travel
    uint16_t Length = 0; // ms
    uint32_t PressTime = 0, UpspringTime = 0;
};

using DiscoveryRecord = std::array<uint8_t, 16>;

/// Who and where a piano is.
class QKPiano {
public:
    static constexpr uint16_t DefaultPort = 5078;
    /// A new piano behind its own access point.
    QKPiano();
    explicit QKPiano(const DiscoveryRecord &data);
    QKPiano(std::array<uint8_t, 2> firmwareVersion, PianoTypeEnum pianoType, std::array<uint8_t, 6> mac,
            std::array<uint8_t, 4> ip, uint16_t port);

    const std::array<uint8_t, 6> &Mac() const { return mac; }
    std::string MacStr() const { return ByteTools::MacBytesToStr(mac); }
    /// All six bytes, as "02-51-46-00-01-01": no two pianos have the same, and none has it as its MacStr.
    std::string WholeMacStr() const;
    const std::array<uint8_t, 4> &IP() const { return ip; }
    std::string IPStr() const { return ByteTools::IPBytesToStr(ip); }
    const std::array<uint8_t, 2> &FirmwareVersion() const { return firmwareVersion; }
    std::string FirmwareVersionStr() const { return ByteTools::VersionTostr(firmwareVersion); }
    PianoTypeEnum PianoType() const { return pianoType; }
    uint16_t Port() const { return port; }
    std::string Info() const;
    /// The announcement that gives this descriptor back.
    DiscoveryRecord Record() const;

    WorkModeEnum WorkMode = WorkModeEnum::WaitConnect;
    std::chrono::steady_clock::time_point LastActionTime{};

private:
    std::array<uint8_t, 6> mac{};
    std::array<uint8_t, 4> ip{};
    std::array<uint8_t, 2> firmwareVersion{};
    PianoTypeEnum pianoType = PianoTypeEnum::UnknownPiano;
    uint16_t port = DefaultPort;
};

enum class ConInstructEnum : uint8_t {
    // auto-play
    PlayKey = 128,
    PlayKeySaveOK,
    PlayKeyExecOK,
    PlayKeyClear,
    PlayKeyClearOK,
    PlayPause,
    PlayPauseOK,
    PlayStart,
    PlayStartOK,
    PlayContiune,
    PlayContiuneOK,
    PlaySeek,
    PlaySeekOK,
    PlayStop,
    PlayStopOK,
    PlayCompleted,
    DirectPlayKey,
    DirectPlayKeyExecOK,
    // live play
    LiveKey = 160,
    LiveKeySaveOK,
    LiveKeyExecOK,
    LiveKeyClear,
    LiveKeyClearOK,
    LiveAlignTime,
    LiveAlignTimeOK,
    LiveStart,
    LiveStartOK,
    LiveReissue,
    LiveReissueOK,
    LiveStop,
    LiveStopOK,
    LiveCheckTime,
    LiveCheckTimeOK,
    // acquisition
    AcquisitionKey = 192,
    AcquisitionReissue,
    AcquisitionReissueOK,
    AcquisitionStart,
    AcquisitionStartOK,
    AcquisitionClear,
    AcquisitionClearOK,
    AcquisitionStop,
    AcquisitionStopOK,
    AcquisitionAlignTime,
    AcquisitionAlignTimeOK,
    // configuration, in every work mode
    ConfigNetWork = 224,
    ConfigNetWorkOK,
    UpdateRom,
    UpdateRomOK,
    ModelChoice,
    ModelChoiceOK,
    DelayCheck,
    DelayCheckOK,
    VolumeControl,
    VolumeControlOK,
    BaseDynamicsSet,
    BaseDynamicsSetOK,
    BaseDynamicsGet,
    BaseDynamicsGetOK,
    // never sent
    Error_Incompleted = 250,
    Error_Undefined = 252,
    Error_IncompletedHead = 253,
    Error_Head = 254
};
/// Whether a type byte is one of the values above.
bool isDefined(uint8_t type);

/// One frame: 0xFF, type, payload length, payload. No checksum, no escaping.
class Instruct {
public:
    static constexpr uint8_t HEAD = 255;
    static constexpr size_t HEADLENGHT = 3;

    /// A received frame that lies whole in the bytes.
    Instruct(ByteView bytes, size_t startpos);
    /// A frame without payload.
    explicit Instruct(ConInstructEnum type) : type(type) {}

    ConInstructEnum InstructType() const { return type; }
    const Bytes &ParaData() const { return para; }
    /// The frame as it travels.
    Bytes InstructData() const;

protected:
    Instruct(ConInstructEnum type, Bytes para) : type(type), para(std::move(para)) {}
    ConInstructEnum type;
    Bytes para;
};

// The payload kinds. Made from items they throw std::invalid_argument when these are too many; read() gives
// the items of a received frame, or false when its length does not fit.
class Instruct_Bytes : public Instruct { // up to 250
public:
    Instruct_Bytes(ConInstructEnum type, ByteView bytes);
    static bool read(const Instruct &frame, Bytes &bytes);
};
class Instruct_Ids : public Instruct { // up to 125
public:
    Instruct_Ids(ConInstructEnum type, std::span<const uint16_t> ids);
    static bool read(const Instruct &frame, std::vector<uint16_t> &ids);
};
class Instruct_Times : public Instruct { // up to 62
public:
    Instruct_Times(ConInstructEnum type, std::span<const uint32_t> times);
    static bool read(const Instruct &frame, std::vector<uint32_t> &times);
};
class Instruct_Keys : public Instruct { // up to 85
public:
    Instruct_Keys(ConInstructEnum type, std::span<const Key> keys);
    static bool read(const Instruct &frame, std::vector<Key> &keys);
};
class Instruct_LiveKeys : public Instruct { // up to 31
public:
    Instruct_LiveKeys(ConInstructEnum type, std::span<const LiveKey> keys);
    static bool read(const Instruct &frame, std::vector<LiveKey> &keys);
};
class Instruct_PlayKeys : public Instruct { // up to 25
public:
    Instruct_PlayKeys(ConInstructEnum type, std::span<const PlayKey> keys);
    static bool read(const Instruct &frame, std::vector<PlayKey> &keys);
};

/// A received frame whose payload is nobody's record.
using Instruct_Customize = Instruct;

/// Cuts frames out of a byte stream that arrives in pieces. Stray bytes and frames of undefined types are
/// skipped; at a head byte with a defined type the rest is waited for, so bytes inside a payload that is still
/// arriving are never taken for a frame. Holds at most one unfinished frame. Serves app, piano and relay.
class FrameCutter {
public:
    /// Calls onFrame(Instruct) for each frame that is now whole, in order.
    template <class OnFrame> void feed(ByteView chunk, OnFrame &&onFrame)
    {
        pending.insert(pending.end(), chunk.begin(), chunk.end());
        size_t at = 0;
        struct Cut { // also when onFrame throws: its frame is then dropped, the rest waits for the next call
            Bytes &pending;
            size_t &at;
            ~Cut() { pending.erase(pending.begin(), pending.begin() + std::ptrdiff_t(at)); }
        } cut{pending, at};
        while (size_t size = next(at)) {
            Instruct frame(pending, at);
            at += size;
            onFrame(std::move(frame));
        }
    }
    void clear() { pending.clear(); }

private:
    /// Moves `at` to the next frame and gives its size, 0 when no whole one is there.
    size_t next(size_t &at) const;
    Bytes pending;
};

}
