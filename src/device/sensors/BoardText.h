#pragma once
// What the sensor board sends, cut into its parts: docs/sensor-board.md. Bytes may come in any cuts; what makes no
// sense is dropped a byte at a time, and no more than an unfinished part is kept.
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace sensors {

constexpr int KeyCount = 88;
constexpr bool isKey(int key) { return key >= 1 && key <= KeyCount; }

/// A decimal integer of 32 bits, with a sign and blanks around it or without.
std::optional<int> wholeNumber(std::string_view text);
/// A finite number, with a decimal point in every locale.
std::optional<float> decimalNumber(std::string_view text);
/// The shortest text that decimalNumber() reads back as this value; a whole number has no point.
std::string decimalText(float value);
/// Also the empty parts.
std::vector<std::string_view> split(std::string_view text, char mark);

struct KeyRecord {
    static constexpr uint8_t Pressed = 0xAA, Released = 0xBA, Force = 0xAB;
    int key = 0; ///< 1 to 88
    uint8_t type = 0;
    uint32_t value = 0;
    bool operator==(const KeyRecord &) const = default;
};

/// The stream of the sensor calibration, and of the debug screen, which awaits no echo.
class ReplyReader {
public:
    struct Echo {};
    struct Entered {}; ///< "JZ+SET": the board is in its calibration mode
    struct Reading {
        int value;
    };
    using Reply = std::variant<Echo, Entered, Reading, KeyRecord>;

    void add(std::string_view bytes) { m_buffer += bytes; }
    void clear();
    size_t waitingBytes() const { return m_buffer.size() - m_taken; }

    /// Nothing when more bytes are needed. An echo of `awaited` stays to be read again, as `Entered` for one, so the
    /// next call must not await it any more.
    std::optional<Reply> next(std::string_view awaited, bool wantsKeyRecords);

private:
    std::string m_buffer;
    size_t m_taken = 0;
};

/// The stream of the console: lines that end with LF or ":".
class LineReader {
public:
    static constexpr size_t LongestLine = 256; ///< a longer one is dropped whole
    std::vector<std::string> add(std::string_view bytes);

private:
    std::string getSring; // the unfinished last line
};

}
