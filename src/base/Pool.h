#pragma once
// Short tasks off the caller's thread. The pool grows when all its threads are busy or asleep in a task.
#include <functional>
#include <memory>

namespace base {

/// Runs the function on a pool thread. An exception in it is logged and ends that task only.
void runTask(std::function<void()> task);

/// The same after a delay; no thread waits for it.
void runTaskLater(int milliseconds, std::function<void()> task);

/// Drops the delayed tasks and waits for all others; meanwhile no delayed one is taken. Call before main() returns.
void endTasks();

/// Runs functions in order on pool threads, so many at a time: by default one after the other. Copies are one queue.
class TaskQueue {
public:
    explicit TaskQueue(int atOnce = 1);
    void run(std::function<void()> task);

private:
    struct State;
    std::shared_ptr<State> state;
};

}
