/*
 * Turns the board's raw bytes into typed replies or lines, and texts into numbers and back.
 * ReplyReader tries the fit functions at the front of its buffer: a match is returned, a beginning
 * that may still become one waits for more bytes, and a byte that fits nothing is skipped. The
 * number functions take a text whole or not at all, which the readings and the other parsers here
 * build on.
 */
#include "device/sensors/BoardText.h"

#include <charconv>
#include <cmath>
#include <utility>

namespace sensors {

namespace {
constexpr std::string_view EnterReply = "JZ+SET";
constexpr size_t RecordBytes = 8, LongestReading = 24;

template <class Number> std::optional<Number> numberIn(std::string_view text)
{
    const size_t first = text.find_first_not_of(" \t");
    if (first == text.npos)
        return {};
    text = text.substr(first, text.find_last_not_of(" \t") + 1 - first);
    // std::from_chars takes no plus sign, so one is removed here; "+-5" keeps its plus and is
    // refused.
    if (text.starts_with('+') && !text.starts_with("+-"))
        text.remove_prefix(1);
    Number value{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size())
        return {};
    return value;
}

/// How the beginning of the buffer fits one kind of reply.
struct Fit {
    enum { No, NotYet, Yes } answer = No;
    size_t bytes = 0;
    ReplyReader::Reply reply{};
};

// An empty text never fits, which is how "no echo awaited" works. NotYet means that all of the
// rest is a beginning of the text, as "JZ+" is of "JZ+SET".
Fit fitText(std::string_view rest, std::string_view text, size_t taken, ReplyReader::Reply reply)
{
    if (!text.empty() && rest.starts_with(text))
        return {Fit::Yes, taken, reply};
    return {text.starts_with(rest) ? Fit::NotYet : Fit::No};
}

Fit fitKeyRecord(std::string_view rest)
{
    const auto byte = [rest](size_t at) { return uint8_t(rest[at]); };
    if (byte(0) != 0xFB)
        return {};
    if (rest.size() < RecordBytes)
        return {Fit::NotYet};
    if (rest.substr(6, 2) != "\r\n" || !isKey(byte(1)))
        return {};
    // FB 05 AA 00 01 02 0D 0A gives key 5, type 0xAA and value 258.
    return {Fit::Yes, RecordBytes, KeyRecord{byte(1), byte(2), uint32_t(byte(3) << 16 | byte(4) << 8 | byte(5))}};
}

// A broken reading is given up at its first wrong character, so that it swallows no echo behind it.
Fit fitReading(std::string_view rest)
{
    if (!rest.starts_with("QJ"))
        return {rest == "Q" ? Fit::NotYet : Fit::No};
    const std::string_view head = rest.substr(0, LongestReading);
    // In "QJ35000AB" the number ends at index 7, so 9 bytes are taken and the value is 35000.
    const size_t end = std::min(head.find_first_not_of("0123456789+- ", 2), head.size());
    if (head.substr(end).starts_with("AB")) {
        const auto value = wholeNumber(head.substr(2, end - 2));
        return value ? Fit{Fit::Yes, end + 2, ReplyReader::Reading{*value}} : Fit{};
    }
    return {head.size() < LongestReading && std::string_view("AB").starts_with(head.substr(end)) ? Fit::NotYet : Fit::No};
}
}

std::optional<int> wholeNumber(std::string_view text) { return numberIn<int>(text); }

std::optional<float> decimalNumber(std::string_view text)
{
    const auto value = numberIn<float>(text);
    return value && std::isfinite(*value) ? value : std::nullopt;
}

std::string decimalText(float value)
{
    char text[64];
    return {text, std::to_chars(text, std::end(text), value, std::chars_format::fixed).ptr};
}

// There is at least one part, even for an empty text, so callers may use parts[0] unchecked.
std::vector<std::string_view> split(std::string_view text, char mark)
{
    std::vector<std::string_view> parts;
    for (size_t at; (at = text.find(mark)) != text.npos; text.remove_prefix(at + 1))
        parts.push_back(text.substr(0, at));
    parts.push_back(text);
    return parts;
}

void ReplyReader::clear()
{
    m_buffer.clear();
    m_taken = 0;
}

std::optional<ReplyReader::Reply> ReplyReader::next(std::string_view awaited, bool wantsKeyRecords)
{
    for (; m_taken < m_buffer.size(); ++m_taken) {
        const std::string_view rest = std::string_view(m_buffer).substr(m_taken);
        Fit fit = wantsKeyRecords ? fitKeyRecord(rest) : Fit{};
        // The awaited echo is tried before the other texts, so an awaited "JZ+SET" is first an
        // Echo and, once no longer awaited, Entered.
        if (fit.answer == Fit::No)
            fit = fitText(rest, awaited, 0, Echo{});
        if (fit.answer == Fit::No)
            fit = fitText(rest, EnterReply, EnterReply.size(), Entered{});
        if (fit.answer == Fit::No)
            fit = fitReading(rest);
        if (fit.answer == Fit::NotYet)
            break;
        if (fit.answer == Fit::Yes) {
            m_taken += fit.bytes;
            return fit.reply;
        }
    }
    // Taken bytes are erased only here, when no further reply is ready; the unfinished rest moves
    // to the front.
    m_buffer.erase(0, std::exchange(m_taken, 0));
    return {};
}

std::vector<std::string> LineReader::add(std::string_view bytes)
{
    std::vector<std::string> lines;
    for (const char byte : bytes) {
        if (byte == '\n' || byte == ':') {
            if (getSring.size() <= LongestLine)
                lines.push_back(getSring);
            // An overlong line stops growing at 257 characters, is dropped at its end mark, and
            // the next one starts empty.
            getSring.clear();
        } else if (byte != '\r' && getSring.size() <= LongestLine) {
            getSring += byte;
        }
    }
    return lines;
}

}
