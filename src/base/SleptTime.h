#pragma once
#include <chrono>
#include <ctime>

namespace base {

/// How long the device has slept since its start. Networks drop the lines of a sleeping device without a word. A program that
/// only stood still, as a phone's apps do in the background, has not slept.
inline std::chrono::seconds sleptTime()
{
    timespec all, awake;
    clock_gettime(CLOCK_BOOTTIME, &all);
    clock_gettime(CLOCK_MONOTONIC, &awake);
    return std::chrono::seconds(all.tv_sec - awake.tv_sec);
}

}
