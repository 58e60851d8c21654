#pragma once
// Threads of the piano link. For the link's own sources.
#include "base/Guarded.h"
#include "base/Pool.h"

#include <functional>

namespace QK::Piano::Communication::Connect {

/// Runs the function on a thread that waitForThreads() waits for.
void startThread(std::function<void()> body);
/// The same, behind what the queue still has to do.
void startThread(base::TaskQueue &queue, std::function<void()> body);
void waitForThreads();

}
