/*
 * Sorts a console line into what it means, and matches replies to the keys they were asked for.
 * The checks run one after the other on the same line, so several fields can be set, and a later
 * message replaces an earlier one.
 */
#include "device/sensors/ConsoleReply.h"

#include <algorithm>

namespace sensors {

// The limit keeps substr() from throwing when the part is shorter than what is cut off.
static std::string without(std::string_view part, size_t first) { return std::string(part.substr(std::min(first, part.size()))); }

ConsoleReply::ConsoleReply(std::string_view line) : entered(line == "Enter"), number(wholeNumber(line))
{
    if (entered)
        message = "开始校准";
    else if (line == "JZ+A+OK")
        message = "A端校准完成";
    else if (line == "JZ+B+OK")
        message = "B端校准完成";
    // Set before the messages below, which therefore are not logged.
    isLogged = !message.empty();
    if (line == "JZ is Over")
        message = "已经退出校准";

    const auto parts = split(line, '-');
    const auto hasForm = [&](size_t count, char letter) {
        return line.size() >= 15 && parts.size() == count && parts[0].starts_with(letter) && parts[1].starts_with('A')
               && parts[2].starts_with('B');
    };
    if (hasForm(5, 'R')) {
        sensitivities = {wholeNumber(parts[0].substr(1)), without(parts[3], 2), without(parts[4], 2)};
        message = "读取数据完成";
    } else if (hasForm(3, 'B')) {
        // "B12-A35000-B52000" gives key 12, "35000" and "52000".
        calibration = {wholeNumber(parts[0].substr(1)), without(parts[1], 1), without(parts[2], 1)};
        message = "校准完成";
    }

    const auto words = split(line, '+');
    wantsRead = words.size() == 3 && words[0].starts_with("JZ") && words[2].starts_with("OK");
}

void AskedKeys::ask(int key, double nowSeconds)
{
    expire(nowSeconds);
    m_asked.emplace_back(key, nowSeconds);
}

int AskedKeys::answered(std::optional<int> named, double nowSeconds, int otherwise)
{
    auto asked = std::ranges::find_if(m_asked, [&](const auto &entry) { return entry.first == named; });
    if (asked == m_asked.end()) {
        expire(nowSeconds);
        asked = m_asked.begin();
    }
    if (asked == m_asked.end())
        return otherwise;
    const int key = asked->first;
    // Older entries go too, since replies come in order: with 3, 4 and 5 asked, a reply naming 4
    // leaves only 5.
    m_asked.erase(m_asked.begin(), asked + 1);
    return key;
}

void AskedKeys::expire(double nowSeconds)
{
    std::erase_if(m_asked, [&](const auto &entry) { return nowSeconds - entry.second > PatienceSeconds; });
}

}
