#pragma once
#include <QString>

#include <atomic>
#include <filesystem>
#include <future>
#include <thread>

namespace messaging {

/// Runs nats-server from a data folder, starts it again when it dies, and takes it along when it ends itself, however
/// that happens. It leaves the secret and the broker's address in the folder, for the service and the web server.
class Broker {
public:
    struct Options {
        std::filesystem::path data;                 ///< made when missing
        int port = 0;                               ///< 0: the one of the last start if that is free, else any
        QString host = QStringLiteral("127.0.0.1"); ///< under which it is reached; any other needs TLS
        QString ip;                                 ///< to listen on; empty: the host's
        std::filesystem::path certificate, key;     ///< PEM files
    };
    /// Returns when it listens. Thrown: std::runtime_error.
    explicit Broker(Options options);
    ~Broker();

    int port() const { return m_port; }
    /// Reads certificate and key again, for connections from now on. Throws std::runtime_error when they can't be used.
    void renewCertificate();
    /// For tests: as `kill -9` would.
    void kill();

private:
    void supervise(std::promise<void> ready);
    bool start(int port);
    void reap();
    std::filesystem::path certificateFile() const { return m_options.data / "certificate.pem"; } ///< a copy, with its key

    const Options m_options;
    std::atomic<int> m_port = 0, m_process = 0;
    std::atomic<bool> m_ending = false;
    std::thread m_thread;
};

}
