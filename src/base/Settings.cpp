#include "base/Settings.h"

#include "base/Files.h"

#include <cstdlib>
#include <sstream>
#include <stdexcept>

namespace base {

static std::string trimmed(std::string_view text)
{
    constexpr std::string_view Blank = " \t\r\n";
    auto from = text.find_first_not_of(Blank);
    if (from == std::string_view::npos)
        return {};
    return std::string(text.substr(from, text.find_last_not_of(Blank) - from + 1));
}

Settings Settings::load(const std::filesystem::path &path)
{
    auto content = readFile(path);
    if (!content)
        throw std::runtime_error("no settings file " + path.string());
    Settings settings;
    settings.folder = std::filesystem::absolute(path).parent_path();
    std::istringstream lines(*content);
    std::string line, section;
    for (int number = 1; std::getline(lines, line); ++number) {
        line = trimmed(line);
        if (line.empty() || line[0] == '#' || line[0] == ';')
            continue;
        if (line.front() == '[' && line.back() == ']') {
            section = trimmed(std::string_view(line).substr(1, line.size() - 2));
            continue;
        }
        auto equals = line.find('=');
        if (equals == std::string::npos || section.empty())
            throw std::runtime_error(path.string() + ", line " + std::to_string(number) + ": not a setting");
        settings.values[section + "/" + trimmed(line.substr(0, equals))] = trimmed(line.substr(equals + 1));
    }
    return settings;
}

std::string Settings::text(const std::string &key, const std::string &otherwise) const
{
    auto it = values.find(key);
    return it == values.end() || it->second.empty() ? otherwise : it->second;
}

int Settings::number(const std::string &key, int otherwise) const
{
    auto value = text(key);
    if (value.empty())
        return otherwise;
    try {
        size_t used = 0;
        int number = std::stoi(value, &used);
        if (used == value.size())
            return number;
    } catch (const std::logic_error &) {
    }
    throw std::runtime_error("setting " + key + " is not a number");
}

bool Settings::flag(const std::string &key, bool otherwise) const
{
    auto value = text(key);
    return value.empty() ? otherwise : value == "true" || value == "yes" || value == "1" || value == "on";
}

std::filesystem::path Settings::path(const std::string &key, const std::filesystem::path &otherwise) const
{
    auto value = text(key);
    if (value.empty())
        return otherwise;
    std::filesystem::path path(value);
    return path.is_absolute() ? path : folder / path;
}

std::string trustedIssuers()
{
    const char *file = std::getenv("SSL_CERT_FILE");
    return file ? file : "";
}

}
