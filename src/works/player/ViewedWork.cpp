#include "works/player/ViewedWork.h"

#include "engine/Device.h"
#include "works/player/DownloadedWorks.h"
#include "works/square/WorkRecords.h"

static constexpr double DetailPatienceSeconds = 30;

Load<ViewedWork>::Source ViewedWork::sourceOf(const SquareItems &row, std::function<void(const ViewedWork &)> show)
{
    const auto &own = row.CreativeCenter;
    // A server need not name the videos in its lists. The row of a download whose file has gone since still names that file,
    // which means nothing to the server.
    const bool isComplete =
        !own.PlayFilePath.isEmpty() && !own.VideoUrl.isEmpty() && !own.VideoUrl.startsWith(Device::get().dataFolder());
    auto onDevice = [own, isComplete, folder = DownloadedWorks::folder()]() -> std::optional<ViewedWork> {
        if (const auto download = DownloadedWorks::find(folder, own.Id))
            return ViewedWork{download->CreativeCenter, true};
        return isComplete ? std::optional(ViewedWork{own}) : std::nullopt;
    };
    auto fetch = [id = own.Id, folder = recordFolder()] {
        const auto detail = WorkRecords::detailOf(folder, id);
        return detail.value ? Fetched(ViewedWork{*detail.value}) : Fetched<ViewedWork>::failed(detail.failure);
    };
    return {.cached = onDevice,
            .fetch = fetch,
            .store = {},
            .show = std::move(show),
            .isEmpty = {},
            .refresh = Load<ViewedWork>::NoFetch,
            .patienceSeconds = DetailPatienceSeconds};
}
