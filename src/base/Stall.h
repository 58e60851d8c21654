#pragma once
#include <chrono>
#include <future>
#include <thread>

namespace base {

/// Runs a task that a device can stall for good, such as a sound device that another program holds or whose headset is gone.
/// Waits for its end, but no longer than `most`: the task then goes on by itself, so it must own all that it uses.
template <class Task> auto runAtMost(std::chrono::milliseconds most, Task task)
{
    std::packaged_task<decltype(task())()> run(std::move(task));
    auto result = run.get_future();
    std::thread(std::move(run)).detach();
    result.wait_for(most);
    return result;
}

}
