#pragma once
#include <string>

namespace base {

/// A text in UTF-8 as one line for a terminal: control characters, which that would obey, become spaces.
inline std::string printable(std::string text)
{
    for (size_t i = 0; i < text.size(); ++i) {
        const auto byte = [&](size_t at) { return at < text.size() ? static_cast<unsigned char>(text[at]) : 0; };
        if (byte(i) < 0x20 || byte(i) == 0x7F)
            text[i] = ' ';
        else if (byte(i) == 0xC2 && byte(i + 1) >= 0x80 && byte(i + 1) < 0xA0) // U+0080 to U+009F
            text.replace(i, 2, " ");
    }
    return text;
}

}
