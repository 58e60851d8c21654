#pragma once
#include <filesystem>
#include <string>

namespace server {

/// One running relay for the piano keys of a live room. It ends with this object, and with the server however
/// that ends.
class Relay {
public:
    /// Returns when the relay listens on a free one of these ports, as qinfang-relay takes them. Throws std::runtime_error when
    /// it doesn't.
    Relay(const std::filesystem::path &program, const std::string &ip, const std::string &ports = "0");
    ~Relay();
    Relay(const Relay &) = delete;
    Relay &operator=(const Relay &) = delete;

    int port() const { return relayPort; }
    bool running();
    /// Starts one that has died again, on its port: those in the room know no other. Throws as the constructor does.
    void keepRunning();

private:
    int start(const std::string &ports);
    void end();
    const std::filesystem::path program;
    const std::string ip;
    int process = 0; // 0 once it has ended
    int relayPort = 0;
};

}
