#pragma once
// The square's members of the list family.
#include "works/square/SquareFeeds.h"

/// The rows of the square's tab.
struct DataMrgSqure : PagedList<SquareItems> {
    explicit DataMrgSqure(SceneScript *owner)
        : PagedList(owner, {.firstWindow = SquareFeeds::PageSize, .step = SquareFeeds::PageSize, .id = &SquareItems::id})
    {}
};

/// Rows of the square's search: hits, or suggestions and earlier searches.
struct DataMrgSeach : PagedList<SquareItems> {
    explicit DataMrgSeach(SceneScript *owner) : PagedList(owner, {.step = SquareFeeds::PageSize, .id = &SquareItems::id}) {}
};
