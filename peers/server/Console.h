#pragma once
#include <QString>

#include <filesystem>
#include <functional>

namespace server {

/// A socket in the data folder, for its owner alone, on which a running server takes the lines that could also be typed at
/// its terminal.
class Console {
public:
    /// In a folder that this server has locked. Throws std::system_error.
    explicit Console(const std::filesystem::path &data);
    ~Console();
    Console(const Console &) = delete;

    /// Readable when somebody has come; then answer() serves them.
    int socket() const { return m_socket; }
    void answer(const std::function<QString(const QString &line)> &obey);

    /// Says a line to the server of that folder, and gives its answer. Throws std::runtime_error when none runs there.
    static QString tell(const std::filesystem::path &data, const QString &line);

private:
    const std::filesystem::path m_path;
    const int m_socket;
};

}
