#pragma once
// Threads of the piano link and what they share. For the link's own sources.
#include "base/Debugger.h"
#include "base/Pool.h"

#include <exception>
#include <functional>
#include <string>

namespace QK::Piano::Communication::Connect {

/// Runs the function on a thread that waitForThreads() waits for.
void startThread(std::function<void()> body);
/// The same, behind what the queue still has to do.
void startThread(base::TaskQueue &queue, std::function<void()> body);
void waitForThreads();

/// Calls f; what it throws is logged and ends this call only.
template <class F>
void guarded(const char *where, F &&f)
{
    try {
        f();
    } catch (const std::exception &e) {
        Debugger::LogError(std::string(where) + ": " + e.what());
    } catch (...) {
        Debugger::LogError(std::string(where) + ": unknown exception");
    }
}

/// Ends another thread's poll() on fd().
class Wake {
public:
    Wake();
    ~Wake();
    Wake(const Wake &) = delete;
    Wake &operator=(const Wake &) = delete;
    int fd() const { return event; }
    void raise();
    void clear();

private:
    int event;
};

}
