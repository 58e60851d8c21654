#pragma once
// The app's one logging call. Callable from every thread.
#include "base/Event.h"

#include <string>
#include <string_view>
#include <vector>

/// On a phone every message goes to a bounded list that the on-screen debug window shows; elsewhere it
/// goes to the console. Never hand it a secret.
class Debugger {
public:
    static void Log(std::string_view message);
    static void needLog(std::string_view message) { Log(message); }
    static void LogError(std::string_view message);
    static void LogWarning(std::string_view message);

    /// Every LogError, on its thread: tests fail on those that they don't expect.
    static base::Event<std::string_view> &errors();

    /// Whether the app runs as on a phone (list) or not (console, the start value).
    static void collect(bool onPhone);
    /// Console lines as well while collecting: for developers and tests.
    static void echo(bool alsoToConsole);

    static constexpr size_t MaxLines = 2000;
    /// The collected messages, oldest first.
    static std::vector<std::string> lines();
    /// Grows with every change of the list, so that a window redraws only when it must.
    static unsigned revision();
    static void clear();
};
