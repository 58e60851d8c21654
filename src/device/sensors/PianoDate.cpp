/*
 * Converts the table of key values from and to text. Reading stops at the first bad line and keeps
 * what came before it; keys without a line stay 0.
 */
#include "device/sensors/PianoDate.h"

namespace sensors {

PianoDate PianoDate::read(std::string_view text)
{
    // A UTF-8 byte order mark would make the first index unreadable.
    std::string plain(text.starts_with("\xEF\xBB\xBF") ? text.substr(3) : text);
    std::erase(plain, '\r');
    PianoDate table;
    // The parts are views into plain, which must outlive the loop.
    for (const std::string_view line : split(plain, '\n')) {
        if (line.empty())
            continue;
        const auto parts = split(line, ' ');
        const int index = wholeNumber(parts[0]).value_or(-1);
        const auto value = parts.size() > 1 ? decimalNumber(parts[1]) : std::nullopt;
        table.isWhole = value && index >= 0 && index < KeyCount;
        if (!table.isWhole)
            break;
        table.values[index] = *value;
    }
    return table;
}

std::string PianoDate::write() const
{
    std::string text;
    for (size_t index = 0; index < values.size(); ++index)
        text += std::to_string(index) + ' ' + decimalText(values[index]) + "\r\n";
    return text;
}

}
