#pragma once
// What lies where the running program does: a build folder and an installed one have bin/ and share/qinfang/ alike.
#include <filesystem>
#include <string>

namespace base {

/// A program or module in the same folder.
std::filesystem::path besideProgram(const std::string &name);
/// A file that comes with the programs, such as "sounds/piano.sf3". Nothing says that it is there.
std::filesystem::path asset(const std::string &name);

}
