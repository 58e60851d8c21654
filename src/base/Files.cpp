#include "base/Files.h"

#include "base/Debugger.h"

#include <cerrno>
#include <cstdint>
#include <cstdio>
#include <fcntl.h>
#include <map>
#include <memory>
#include <mutex>
#include <sys/stat.h>
#include <system_error>
#include <unistd.h>

namespace base {

namespace fs = std::filesystem;

namespace {

// Only the name: folders are called by telephone numbers, and what is thrown here ends in logs.
[[noreturn]] void fail(const std::string &what, const fs::path &path)
{
    throw std::system_error(errno, std::generic_category(), what + " " + path.filename().string());
}

struct Descriptor {
    int fd;
    ~Descriptor()
    {
        if (fd >= 0)
            ::close(fd);
    }
};

// One lock for each path in use; the entry goes when nobody holds it.
std::shared_ptr<std::mutex> lockOf(const fs::path &path)
{
    static auto *lock = new std::mutex;
    static auto *locks = new std::map<std::string, std::weak_ptr<std::mutex>>;
    std::lock_guard guard(*lock);
    std::erase_if(*locks, [](auto &entry) { return entry.second.expired(); });
    auto &known = (*locks)[fs::absolute(path).lexically_normal().string()];
    auto found = known.lock();
    if (!found)
        known = found = std::make_shared<std::mutex>();
    return found;
}

void write(const fs::path &path, std::string_view bytes, bool ownerOnly)
{
    std::error_code error;
    if (path.has_parent_path())
        fs::create_directories(path.parent_path(), error);
    if (error)
        throw std::system_error(error, "can't make the folder of " + path.filename().string());
    fs::path beside = path;
    beside += ".new" + std::to_string(::getpid());
    {
        Descriptor file{::open(beside.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, ownerOnly ? 0600 : 0644)};
        if (file.fd < 0)
            fail("can't write", beside);
        try {
            for (size_t done = 0; done < bytes.size();) {
                ssize_t n = ::write(file.fd, bytes.data() + done, bytes.size() - done);
                if (n < 0 && errno == EINTR)
                    continue;
                if (n < 0)
                    fail("can't write", beside);
                done += size_t(n);
            }
            if (::fsync(file.fd) != 0)
                fail("can't write", beside);
        } catch (...) {
            ::unlink(beside.c_str());
            throw;
        }
    }
    if (::rename(beside.c_str(), path.c_str()) != 0) {
        int reason = errno;
        ::unlink(beside.c_str());
        errno = reason;
        fail("can't replace", path);
    }
}

constexpr char Hex[] = "0123456789ABCDEF";

int hexValue(char c)
{
    if (c >= '0' && c <= '9')
        return c - '0';
    if (c >= 'A' && c <= 'F')
        return c - 'A' + 10;
    return -1;
}

void addEscaped(std::string &out, unsigned char c)
{
    out += '%';
    out += Hex[c >> 4];
    out += Hex[c & 15];
}

}

std::optional<std::string> readFile(const fs::path &path)
{
    Descriptor file{::open(path.c_str(), O_RDONLY | O_CLOEXEC)};
    if (file.fd < 0) {
        if (errno == ENOENT || errno == ENOTDIR)
            return std::nullopt;
        fail("can't read", path);
    }
    struct stat info;
    std::string bytes;
    if (::fstat(file.fd, &info) == 0 && info.st_size > 0)
        bytes.reserve(size_t(info.st_size));
    char block[65536];
    for (;;) {
        ssize_t n = ::read(file.fd, block, sizeof block);
        if (n < 0 && errno == EINTR)
            continue;
        if (n < 0)
            fail("can't read", path);
        if (n == 0)
            return bytes;
        bytes.append(block, size_t(n));
    }
}

void writeFile(const fs::path &path, std::string_view bytes, bool ownerOnly)
{
    auto lock = lockOf(path);
    std::lock_guard guard(*lock);
    write(path, bytes, ownerOnly);
}

void changeFile(const fs::path &path, const std::function<std::string(std::optional<std::string>)> &change)
{
    auto lock = lockOf(path);
    std::lock_guard guard(*lock);
    write(path, change(readFile(path)), false);
}

void setAside(const fs::path &path, std::string_view why)
{
    auto lock = lockOf(path);
    std::lock_guard guard(*lock);
    for (int n = 1; n < 100; ++n) {
        fs::path bad = path;
        bad += n == 1 ? ".bad" : ".bad" + std::to_string(n);
        if (n < 99 && fs::exists(bad))
            continue;
        std::error_code error;
        fs::rename(path, bad, error);
        Debugger::LogWarning(path.filename().string() + " set aside: " + std::string(why));
        return;
    }
}

std::string safeName(std::string_view text)
{
    constexpr size_t Longest = 200; // leaves room for endings within the 255 bytes of a file system
    std::string name;
    for (size_t i = 0; i < text.size(); ++i) {
        unsigned char c = static_cast<unsigned char>(text[i]);
        bool edge = i == 0 || i + 1 == text.size();
        if (c < 0x20 || c == 0x7F || std::string_view("%/\\:*?\"<>|").find(char(c)) != std::string_view::npos
            || (edge && (c == '.' || c == ' ')))
            addEscaped(name, c);
        else
            name += char(c);
    }
    if (name.empty())
        return "%";
    if (name.size() <= Longest)
        return name;
    uint64_t hash = 14695981039346656037ull;
    for (char c : text)
        hash = (hash ^ static_cast<unsigned char>(c)) * 1099511628211ull;
    size_t end = Longest - 18;
    while (end > 0 && (static_cast<unsigned char>(name[end]) & 0xC0) == 0x80)
        --end; // not inside a character
    if (end >= 1 && name[end - 1] == '%')
        end -= 1;
    else if (end >= 2 && name[end - 2] == '%')
        end -= 2; // nor inside an escape
    name.resize(end);
    name += "%~";
    for (int shift = 60; shift >= 0; shift -= 4)
        name += Hex[(hash >> shift) & 15];
    return name;
}

std::string nameText(std::string_view name)
{
    std::string text;
    for (size_t i = 0; i < name.size(); ++i) {
        if (name[i] != '%') {
            text += name[i];
            continue;
        }
        if (i + 2 >= name.size() || hexValue(name[i + 1]) < 0 || hexValue(name[i + 2]) < 0)
            break; // the empty text, or the hash of a cut one
        text += char(hexValue(name[i + 1]) * 16 + hexValue(name[i + 2]));
        i += 2;
    }
    return text;
}

std::string urlPart(std::string_view text)
{
    std::string out;
    for (char c : text) {
        if ((c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '-' || c == '.' || c == '_'
            || c == '~')
            out += c;
        else
            addEscaped(out, static_cast<unsigned char>(c));
    }
    return out;
}

}
