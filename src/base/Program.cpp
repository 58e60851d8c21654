#include "base/Program.h"

namespace base {

namespace fs = std::filesystem;

static fs::path folder() { return fs::read_symlink("/proc/self/exe").parent_path(); }

fs::path besideProgram(const std::string &name) { return folder() / name; }
fs::path asset(const std::string &name) { return folder().parent_path() / "share/qinfang" / name; }

}
