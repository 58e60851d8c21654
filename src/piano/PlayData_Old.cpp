#include "piano/PlayData_Old.h"

#include "base/Debugger.h"

#include <charconv>

namespace QK::Piano::Communication::Models {

namespace {
constexpr size_t LineLength = 80, FirstCode = 12, CodeLength = 11, Codes = 6;

std::nullopt_t wrong(const char *what, std::string_view text)
{
    Debugger::Log(what + std::string(text));
    return std::nullopt;
}
}

std::optional<int> PlayData_Old::number(std::string_view text)
{
    int value = 0;
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size())
        return {};
    return value;
}

std::optional<PianoPlayCodes> PlayData_Old::GetPianoPlayCodes(std::string_view v)
{
    if (v.size() != LineLength || !(v.starts_with("ZD") || v.starts_with("ZC")) || !v.ends_with("ZY"))
        return wrong("错误的格式：", v);
    auto id = number(v.substr(2, 4)), time = number(v.substr(6, 6));
    if (!id)
        return wrong("错误的格式，序号：", v.substr(2, 4));
    if (!time)
        return wrong("错误的格式行，时间：", v.substr(6, 6));
    PianoPlayCodes line{*id, *time, {}};
    for (size_t i = 0; i < Codes; ++i) {
        auto code = GetPianoPlayCode(v.substr(FirstCode + i * CodeLength, CodeLength));
        if (!code)
            break;
        line.PlayCodes.push_back(std::move(*code));
    }
    return line;
}

std::optional<PianoPlayCode> PlayData_Old::GetPianoPlayCode(std::string_view v)
{
    if (v.size() != CodeLength || v.starts_with("00"))
        return {};
    auto duration = number(v.substr(7));
    if (!duration)
        return wrong("错误的格式行时长：", v.substr(7));
    return PianoPlayCode{std::string(v.substr(0, 2)), std::string(v.substr(4, 3)), *duration};
}

}
