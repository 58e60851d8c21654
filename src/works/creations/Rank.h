#pragma once
#include "webapi/Records.h"

/// An entry of a leaderboard. No page shows one yet.
struct Rank {
    QK::WebAPI::Client::PlayInfo playInfo;
};
