#include "piano/Threads.h"

#include <cerrno>
#include <condition_variable>
#include <cstdint>
#include <memory>
#include <mutex>
#include <sys/eventfd.h>
#include <system_error>
#include <unistd.h>

namespace QK::Piano::Communication::Connect {

namespace {
struct Running {
    std::mutex lock;
    std::condition_variable ended;
    int threads = 0;
};

Running &running()
{
    static Running *r = new Running; // threads may outlive static data
    return *r;
}

struct Ticket {
    Ticket()
    {
        std::lock_guard guard(running().lock);
        ++running().threads;
    }
    ~Ticket()
    {
        std::lock_guard guard(running().lock);
        if (--running().threads == 0)
            running().ended.notify_all();
    }
};

/// The ticket goes with the function: also when the pool has ended and drops it.
std::function<void()> counted(std::function<void()> body)
{
    return [ticket = std::make_shared<Ticket>(), body = std::move(body)] { body(); };
}
}

void startThread(std::function<void()> body) { base::runTask(counted(std::move(body))); }
void startThread(base::TaskQueue &queue, std::function<void()> body) { queue.run(counted(std::move(body))); }

void waitForThreads()
{
    std::unique_lock guard(running().lock);
    running().ended.wait(guard, [] { return running().threads == 0; });
}

Wake::Wake() : event(::eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC))
{
    if (event < 0)
        throw std::system_error(errno, std::generic_category(), "eventfd");
}

Wake::~Wake() { ::close(event); }

void Wake::raise()
{
    uint64_t one = 1;
    [[maybe_unused]] auto written = ::write(event, &one, sizeof one); // fails only when it is raised already
}

void Wake::clear()
{
    uint64_t count;
    [[maybe_unused]] auto taken = ::read(event, &count, sizeof count);
}

}
