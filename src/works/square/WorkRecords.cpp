#include "works/square/WorkRecords.h"

#include "webapi/HttpApi.h"
#include "works/square/SquareFeeds.h"

Fetched<WorkRecords::CreativeCenter> WorkRecords::detailOf(const QString &folder, qint64 workId)
{
    const auto cached = DetailCache.find(folder, workId);
    return cached ? cached : fetchDetail(folder, workId);
}

Fetched<WorkRecords::CreativeCenter> WorkRecords::fetchDetail(const QString &folder, qint64 workId)
{
    const auto detail = recordIn(QK::WebAPI::Client::HttpApi::CreativeGetTracks(workId));
    if (detail.value)
        detail.value->Deleted ? forgetWork(folder, workId) : DetailCache.keep(folder, *detail.value);
    return detail;
}

void WorkRecords::forgetWork(const QString &folder, qint64 workId)
{
    DetailCache.forget(folder, workId);
    SquareFeeds::forget(folder, workId);
}
