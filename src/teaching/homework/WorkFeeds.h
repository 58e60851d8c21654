#pragma once
#include "shell/Load.h"
#include "teaching/homework/WorkData.h"

#include <chrono>

/// Where the three tabs of the homework page get their rows, the newest first. These block: they are for tasks.
namespace WorkFeeds {

using Rows = Fetched<QList<WorkData>>;

/// The cards that the user's subscribed teachers have sent to the user's chats and that no hand-in answers. Songs that
/// `catalogue` lacks are asked of the server.
Rows openHomework(const QList<QK::WebAPI::Client::Music> &catalogue);
/// The same cards, from the teachers of these subscriptions and without what only the song's record says. Nothing when
/// messaging doesn't answer in time.
std::optional<QList<WorkData>> openCards(const QList<QK::WebAPI::Client::ViewSubscribe> &subscriptions,
                                         const QList<QK::WebAPI::Client::ViewHandIn> &handIns,
                                         std::chrono::seconds patience = std::chrono::minutes(1));
Rows handIns();
Rows practices();

}
