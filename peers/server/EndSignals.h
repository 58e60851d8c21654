#pragma once
#include <csignal>
#include <initializer_list>

namespace server {

/// Blocks the signals that end a program, and gives them, to be waited for. Threads inherit the mask: call it before
/// the first one starts.
inline sigset_t blockEndSignals()
{
    sigset_t ends;
    sigemptyset(&ends);
    for (int signal : {SIGINT, SIGTERM, SIGHUP})
        sigaddset(&ends, signal);
    pthread_sigmask(SIG_BLOCK, &ends, nullptr);
    return ends;
}

}
