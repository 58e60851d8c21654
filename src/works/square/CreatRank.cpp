#include "works/square/CreatRank.h"

using QK::WebAPI::Client::HttpApi;

namespace {
// A reply without data would pass as an empty record.
template <class Record> Fetched<Record> recordIn(const QK::WebAPI::Client::Reply<Record> &reply)
{
    return reply && reply->Code == 0 && !reply->Data ? Fetched<Record>() : Fetched<Record>(reply);
}

Fetched<CreatRank::User> fetchUser(const QString &folder, qint64 userId)
{
    const auto user = recordIn(HttpApi::GetUserInfo(userId));
    if (user.value)
        CreatRank::UserDetailCache.keep(folder, *user.value);
    return user;
}
}

Fetched<CreatRank::CreativeCenter> CreatRank::detailOf(const QString &folder, qint64 workId)
{
    if (const auto cached = DetailCache.find(folder, workId))
        return cached;
    const auto detail = recordIn(HttpApi::CreativeGetTracks(workId));
    if (detail.value && !detail.value->Deleted)
        DetailCache.keep(folder, *detail.value);
    return detail;
}

Fetched<CreatRank::User> CreatRank::userOf(const QString &folder, qint64 userId)
{
    const auto cached = UserDetailCache.find(folder, userId);
    return cached ? cached : fetchUser(folder, userId);
}
