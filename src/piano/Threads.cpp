#include "piano/Threads.h"

#include <condition_variable>
#include <memory>
#include <mutex>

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

}
