#pragma once
#include "lists/PagedList.h"
#include "webapi/Records.h"

/// A song's ranking below the first three, who would stand above it with pictures of their own. Its owner gives it the whole
/// ranking with Init().
class DataSoureRank : public PagedList<QK::WebAPI::Client::ViewRank> {
public:
    explicit DataSoureRank(SceneScript *owner) : PagedList(owner, {.firstRow = 3, .renumbers = false}) {}
};
