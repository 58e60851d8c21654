#include "base/Debugger.h"

#include <atomic>
#include <cstdio>
#include <deque>
#include <mutex>

namespace {
struct State {
    std::mutex lock;
    std::deque<std::string> lines;
    std::atomic<unsigned> revision{0};
    std::atomic<bool> onPhone{false};
    std::atomic<bool> echo{false};
    base::Event<std::string_view> errors;
};

State &state()
{
    static State *s = new State; // threads may still log while the program ends
    return *s;
}

void write(const char *level, std::string_view message)
{
    auto &s = state();
    if (s.onPhone) {
        std::lock_guard guard(s.lock);
        s.lines.emplace_back(message);
        if (s.lines.size() > Debugger::MaxLines)
            s.lines.pop_front();
        ++s.revision;
    }
    if (!s.onPhone || s.echo) {
        std::lock_guard guard(s.lock);
        std::fprintf(stderr, "%s%.*s\n", level, int(message.size()), message.data());
    }
}
}

void Debugger::Log(std::string_view message) { write("", message); }
void Debugger::LogError(std::string_view message)
{
    write("error: ", message);
    errors().raise(message);
}
base::Event<std::string_view> &Debugger::errors() { return state().errors; }
void Debugger::LogWarning(std::string_view message) { write("warning: ", message); }
void Debugger::collect(bool onPhone) { state().onPhone = onPhone; }
void Debugger::echo(bool alsoToConsole) { state().echo = alsoToConsole; }
unsigned Debugger::revision() { return state().revision; }

std::vector<std::string> Debugger::lines()
{
    auto &s = state();
    std::lock_guard guard(s.lock);
    return {s.lines.begin(), s.lines.end()};
}

void Debugger::clear()
{
    auto &s = state();
    std::lock_guard guard(s.lock);
    s.lines.clear();
    ++s.revision;
}
