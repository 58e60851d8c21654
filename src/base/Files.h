#pragma once
// Files that survive a crash: written beside and renamed, one writer at a time for a path.
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace base {

/// The whole file, or nothing when it does not exist. Any other trouble throws std::system_error.
std::optional<std::string> readFile(const std::filesystem::path &path);

/// Replaces the file at once with the new content, creating its folder where missing. Throws
/// std::system_error and leaves the old file as it was when it cannot.
void writeFile(const std::filesystem::path &path, std::string_view bytes, bool ownerOnly = false);

/// Reads, changes and writes a file while no other writer of this app touches it.
void changeFile(const std::filesystem::path &path, const std::function<std::string(std::optional<std::string>)> &change);

/// Puts a torn or foreign file out of the way as NAME.bad (NAME.bad2 ... when taken) and logs it.
void setAside(const std::filesystem::path &path, std::string_view why);

/// A file name made from any UTF-8 text: letters of every language stay readable, what a file system or a
/// path could misread becomes %XX. Different texts give different names; the name has no "/" and is not
/// "." or "..". Texts too long for a file system are cut and end in a hash of the whole text.
std::string safeName(std::string_view text);
/// The text of a name made by safeName (of a cut one: its beginning).
std::string nameText(std::string_view name);

/// A text as one part of a URL path or query: all but letters, digits and "-._~" becomes %XX.
std::string urlPart(std::string_view text);

}
