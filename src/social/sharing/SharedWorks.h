#pragma once
#include "messaging/Records.h"
#include "works/square/SquareItems.h"

namespace SharedWorks {

/// A tap on a shared work's bubble: the listening bar opens, gets the package if need be, and plays it on the piano.
void listen(const im::Message &message);

// Nothing in the app calls these. They fetch a package and unpack it under its name, which is its work's id, in the user
// folder's "ChatWorks" or "ChatVideo". They block, and give nothing when that fails.
std::optional<SquareItems> SavePricticeData(const QString &userFolder, const QString &url, const QString &filename);
std::optional<SquareItems> SaveVideoData(const QString &userFolder, const QString &url, const QString &filename);

}
