#pragma once
#include "shell/Load.h"
#include "teaching/homework/WorkData.h"

/// Where the three tabs of the homework page get their rows, the newest first. These block: they are for tasks.
namespace WorkFeeds {

using Rows = Fetched<QList<WorkData>>;

Rows openHomework();
Rows handIns();
Rows practices();

}
