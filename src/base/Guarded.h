#pragma once
#include "base/Debugger.h"

#include <exception>
#include <string>

/// Makes a call. An exception in it is logged and goes no further. Says whether the call ended well.
template <class Call> bool guarded(const char *what, Call &&call)
{
    try {
        call();
        return true;
    } catch (const std::exception &e) {
        Debugger::LogError(std::string(what) + ": " + e.what());
    } catch (...) {
        Debugger::LogError(std::string(what) + ": unknown exception");
    }
    return false;
}
