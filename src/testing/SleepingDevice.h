#pragma once
// Lets a test program's device sleep. For one file of a program: it takes the place of the system's clocks there.
#include <atomic>
#include <ctime>
#include <sys/syscall.h>
#include <unistd.h>

inline std::atomic<time_t> sleptSeconds = 0;

extern "C" int clock_gettime(clockid_t clock, timespec *time) noexcept
{
    const int result = int(::syscall(SYS_clock_gettime, clock, time));
    if (clock == CLOCK_BOOTTIME) // the one that goes on in its sleep
        time->tv_sec += sleptSeconds;
    return result;
}
