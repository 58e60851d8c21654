#include "Relay.h"

#include <chrono>
#include <csignal>
#include <cstdlib>
#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <stdexcept>
#include <sys/wait.h>
#include <unistd.h>

namespace server {

namespace {

// The port in the line "ready PORT", which is all that a relay writes; 0 when none comes.
int readyPort(int output)
{
    using namespace std::chrono;
    std::string line;
    auto end = steady_clock::now() + seconds(5);
    while (line.find('\n') == std::string::npos) {
        pollfd wait{output, POLLIN, 0};
        auto left = duration_cast<milliseconds>(end - steady_clock::now()).count();
        char block[64];
        ssize_t n = left > 0 && ::poll(&wait, 1, int(left)) > 0 ? ::read(output, block, sizeof block) : 0;
        if (n <= 0)
            return 0;
        line.append(block, size_t(n));
    }
    return line.starts_with("ready ") ? std::atoi(line.c_str() + 6) : 0;
}

}

Relay::Relay(const std::filesystem::path &program, const std::string &ip, const std::string &ports) : program(program), ip(ip)
{
    relayPort = start(ports);
}

int Relay::start(const std::string &ports)
{
    int pipe[2];
    if (::pipe2(pipe, O_CLOEXEC) != 0)
        throw std::runtime_error("no pipe for a relay");
    std::string words[] = {program.string(), "--ip", ip, "--port", ports, "--parent", std::to_string(::getpid())};
    char *arguments[std::size(words) + 1] = {};
    for (size_t i = 0; i < std::size(words); ++i)
        arguments[i] = words[i].data();

    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_addopen(&files, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
    posix_spawn_file_actions_adddup2(&files, pipe[1], STDOUT_FILENO);
    posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);
    bool started = ::posix_spawn(&process, arguments[0], &files, nullptr, arguments, environ) == 0;
    posix_spawn_file_actions_destroy(&files);
    ::close(pipe[1]);
    const int bound = started ? readyPort(pipe[0]) : 0;
    ::close(pipe[0]);
    if (!started)
        process = 0;
    if (bound <= 0) {
        end();
        throw std::runtime_error("no relay from " + program.string());
    }
    return bound;
}

void Relay::keepRunning()
{
    if (!running())
        start(std::to_string(relayPort));
}

Relay::~Relay() { end(); }

void Relay::end()
{
    if (running()) {
        ::kill(process, SIGKILL);
        ::waitpid(process, nullptr, 0);
    }
}

bool Relay::running()
{
    if (process && ::waitpid(process, nullptr, WNOHANG) != 0)
        process = 0;
    return process;
}

}
