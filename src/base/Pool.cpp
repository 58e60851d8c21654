#include "base/Pool.h"

#include "base/Guarded.h"

#include <chrono>
#include <condition_variable>
#include <deque>
#include <map>
#include <mutex>
#include <system_error>
#include <thread>
#include <utility>

namespace base {

namespace {
using Clock = std::chrono::steady_clock;

// Threads wait for the next task or for the next delayed one to come due, and leave after some idle seconds.
class Pool {
public:
    void run(std::function<void()> task)
    {
        std::lock_guard guard(lock);
        ready.push_back(std::move(task));
        wake();
    }

    void runLater(Clock::time_point at, std::function<void()> task)
    {
        std::lock_guard guard(lock);
        if (ended)
            return;
        delayed.emplace(at, std::move(task));
        wake();
    }

    void end()
    {
        std::unique_lock guard(lock);
        ended = true;
        delayed.clear();
        changed.notify_all();
        gone.wait(guard, [&] { return threads == 0; });
        ended = false;
    }

private:
    void wake()
    {
        if (idle > int(ready.size()) - (delayed.empty() ? 1 : 0)) {
            changed.notify_all();
            return;
        }
        try {
            std::thread([this] { work(); }).detach();
            ++threads;
        } catch (const std::system_error &) {
            if (threads == 0)
                throw;
            // As many as the device allows: the next free one goes on.
        }
    }

    void work()
    {
        std::unique_lock guard(lock);
        for (;;) {
            while (!delayed.empty() && delayed.begin()->first <= Clock::now()) {
                ready.push_back(std::move(delayed.begin()->second));
                delayed.erase(delayed.begin());
            }
            if (!ready.empty()) {
                auto task = std::move(ready.front());
                ready.pop_front();
                // Somebody must stay to look after what is delayed or still waiting.
                if ((!ready.empty() || !delayed.empty()) && idle == 0)
                    wake();
                guard.unlock();
                guarded("task", task);
                task = nullptr;
                guard.lock();
                continue;
            }
            if (ended)
                break;
            ++idle;
            bool timeout = false;
            if (!delayed.empty()) {
                auto due = delayed.begin()->first; // the entry may go while we wait
                changed.wait_until(guard, due);
            } else {
                timeout = changed.wait_for(guard, std::chrono::seconds(10)) == std::cv_status::timeout;
            }
            --idle;
            if (timeout && ready.empty() && delayed.empty())
                break;
        }
        if (--threads == 0)
            gone.notify_all();
    }

    std::mutex lock;
    std::condition_variable changed, gone;
    std::deque<std::function<void()>> ready;
    std::multimap<Clock::time_point, std::function<void()>> delayed;
    int threads = 0, idle = 0;
    bool ended = false;
};

Pool &pool()
{
    static Pool *p = new Pool; // threads may outlive static data
    return *p;
}
}

void runTask(std::function<void()> task) { pool().run(std::move(task)); }

void runTaskLater(int milliseconds, std::function<void()> task)
{
    pool().runLater(Clock::now() + std::chrono::milliseconds(milliseconds), std::move(task));
}

void endTasks() { pool().end(); }

struct TaskQueue::State {
    std::mutex lock;
    std::deque<std::function<void()>> waiting;
    int running = 0, atOnce = 1;
};

TaskQueue::TaskQueue(int atOnce) : state(std::make_shared<State>()) { state->atOnce = atOnce; }

void TaskQueue::run(std::function<void()> task)
{
    {
        std::lock_guard guard(state->lock);
        state->waiting.push_back(std::move(task));
        if (state->running == state->atOnce)
            return;
        ++state->running;
    }
    runTask([state = state] {
        std::unique_lock guard(state->lock);
        while (!state->waiting.empty()) {
            auto next = std::move(state->waiting.front());
            state->waiting.pop_front();
            guard.unlock();
            guarded("task", next);
            next = nullptr;
            guard.lock();
        }
        --state->running;
    });
}

}
