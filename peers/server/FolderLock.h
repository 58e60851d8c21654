#pragma once
#include <fcntl.h>
#include <filesystem>
#include <stdexcept>
#include <sys/file.h>
#include <unistd.h>

namespace server {

/// Keeps a second program of the same kind out of a data folder until this object or its program ends, however that happens.
class FolderLock {
public:
    /// Thrown: std::runtime_error, when another one has the folder.
    explicit FolderLock(const std::filesystem::path &folder) : m_folder(::open(folder.c_str(), O_RDONLY | O_CLOEXEC))
    {
        if (::flock(m_folder, LOCK_EX | LOCK_NB) == 0)
            return;
        ::close(m_folder);
        throw std::runtime_error(folder.string() + " is in use");
    }
    ~FolderLock() { ::close(m_folder); }
    FolderLock(const FolderLock &) = delete;
    FolderLock &operator=(const FolderLock &) = delete;

private:
    const int m_folder;
};

}
