#pragma once
// Short tasks off the caller's thread. The pool grows when all its threads are busy or asleep in a task.
#include <functional>
#include <memory>

namespace base {

/// Runs the function on a pool thread. An exception in it is logged and ends that task only.
void runTask(std::function<void()> task);

/// The same after a delay; no thread waits for it.
void runTaskLater(int milliseconds, std::function<void()> task);

/// Stops taking tasks, drops those still delayed and waits for the running ones. Call before main() returns.
void endTasks();

/// Runs functions one after the other, in order, on pool threads.
class TaskQueue {
public:
    TaskQueue();
    void run(std::function<void()> task);

private:
    struct State;
    std::shared_ptr<State> state;
};

}
