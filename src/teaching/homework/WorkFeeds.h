#pragma once
#include "shell/Load.h"
#include "teaching/homework/WorkData.h"

/// Where the three tabs of the homework page get their rows, the newest first. These block: they are for tasks.
namespace WorkFeeds {

using Rows = Fetched<QList<WorkData>>;

/// The cards that the user's subscribed teachers have sent to the user's chats and that no hand-in answers. Songs that
/// `catalogue` lacks are asked of the server.
Rows openHomework(const QList<QK::WebAPI::Client::Music> &catalogue);
Rows handIns();
Rows practices();

}
