#include "peers/piano/Console.h"

#include "base/Debugger.h"
#include "base/Printable.h"

#include <csignal>
#include <iomanip>
#include <poll.h>
#include <sstream>
#include <sys/signalfd.h>

namespace peers {

const char *const CommandHelp =
    "Lines on standard input:\n"
    "  key KEY FORCE          strike a key (1 to 88; 89 is the pedal) with a force up to 500; 0 lets go\n"
    "  at MS key KEY FORCE    the same when the timeline of the acquisition reaches MS\n"
    "  restart                switch off and on again: an upgrade takes effect\n"
    "  late MS                send everything so much later\n"
    "  silent on|off          read, but send nothing\n"
    "  lose TYPE N            lose each Nth frame of this type code, sent or received; 0: none\n"
    "  hidden on|off          stop the announcements\n"
    "  cut [BYTES]            close the connection, or once so many more bytes were sent\n"
    "  send HEX...            send these bytes\n"
    "  garbage                send noise\n";

namespace {
bool obey(PianoPeer &piano, const std::string &line)
{
    std::istringstream in(line);
    std::string word, more;
    unsigned time = 0, key = 0, force = 0;
    in >> word;
    bool at = word == "at";
    if (at)
        in >> time >> word;
    if (word == "key") {
        if (!(in >> key >> force) || key < 1 || key > 89 || force > 65535)
            return false;
        at ? piano.pressAt(time, uint8_t(key), uint16_t(force)) : piano.press(uint8_t(key), uint16_t(force));
    } else if (word == "restart") {
        piano.restart();
    } else if (word == "late" && in >> time) {
        piano.answerLate(int(time));
    } else if ((word == "silent" || word == "hidden") && in >> more && (more == "on" || more == "off")) {
        word == "silent" ? piano.silent(more == "on") : piano.hidden(more == "on");
    } else if (word == "lose" && in >> key >> time) {
        piano.lose(PianoPeer::Type(key), int(time));
    } else if (word == "cut") {
        in >> time;
        piano.cutOff(time);
    } else if (word == "send") {
        PianoPeer::Bytes bytes;
        for (unsigned byte; in >> std::hex >> byte;)
            bytes.push_back(uint8_t(byte));
        if (bytes.empty() || !in.eof())
            return false;
        piano.sendRaw(bytes);
    } else if (word == "garbage") {
        piano.sendRaw({0x13, 0xff, 0x10, 0x05, 0xff, 0xff, 0x00, 0xfe, 0x7f, 0xff, 0xc0, 0x03, 0x01, 0x02, 0x03, 0xaa});
    } else {
        return false;
    }
    return true;
}
}

void runConsole(PianoPeer &piano)
{
    std::signal(SIGTTIN, SIG_IGN); // started in the background of a terminal: reading fails instead of stopping it
    sigset_t ends;
    sigemptyset(&ends);
    sigaddset(&ends, SIGTERM);
    sigaddset(&ends, SIGINT);
    Fd signals = opened(::signalfd(-1, &ends, SFD_CLOEXEC), "signalfd");
    pollfd polled[] = {{signals, POLLIN, 0}, {STDIN_FILENO, POLLIN, 0}};
    std::string pending;
    for (;;) {
        if (::poll(polled, 2, -1) < 0)
            continue;
        if (polled[0].revents)
            return;
        char bytes[4096];
        ssize_t n = ::read(STDIN_FILENO, bytes, sizeof bytes);
        if (n <= 0) {
            polled[1].fd = -1;
            continue;
        }
        pending.append(bytes, size_t(n));
        for (size_t end; (end = pending.find('\n')) != std::string::npos; pending.erase(0, end + 1))
            if (auto line = pending.substr(0, end); !line.empty() && !obey(piano, line))
                Debugger::LogWarning("not understood: " + line + "\n" + CommandHelp);
    }
}

void say(const std::string &line)
{
    pollfd out{STDOUT_FILENO, POLLOUT, 0};
    if (::poll(&out, 1, 0) == 1 && out.revents & POLLOUT) {
        auto text = base::printable(line) + "\n";
        [[maybe_unused]] auto n = ::write(STDOUT_FILENO, text.data(), text.size());
    }
}

}
