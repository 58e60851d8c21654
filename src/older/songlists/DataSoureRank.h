#pragma once
#include "lists/PagedList.h"
#include "webapi/Records.h"

/// A song's ranking from the fourth place on, as `Init(ranks)` gives it. No page shows it: SongRanking has all places.
struct DataSoureRank : PagedList<QK::WebAPI::Client::ViewRank> {
    explicit DataSoureRank(SceneScript *owner)
        : PagedList(owner, {.firstWindow = All, .step = All, .firstRow = 3, .renumbers = false})
    {}
};
