#include "account/me/FollowCounts.h"

#include "account/SetAlls.h"
#include "account/SeverLoad.h"
#include "webapi/SerializeDataManager.h"

#include <mutex>

namespace {
using QK::WebAPI::Client::Collection;
using QK::WebAPI::Client::FavoritesEnum;

Users withFollowed(Users counts, bool followed)
{
    if (followed != (counts.is_Atters != 0)) {
        counts.is_Atters = followed;
        counts.Attert1Count = std::max(0, counts.Attert1Count + (followed ? 1 : -1));
    }
    return counts;
}

// The store has the counts of all users that were shown, and several pages write to it.
class CountStore {
public:
    explicit CountStore(QString folder) : m_folder(std::move(folder)) {}

    std::optional<Users> find(qint64 userId) const
    {
        const std::lock_guard guard(s_lock);
        for (const Users &entry : entries())
            if (entry.UserDataID == userId)
                return entry;
        return std::nullopt;
    }

    void keep(const Users &counts) const
    {
        const std::lock_guard guard(s_lock);
        QList<Users> SetUserss = entries();
        SetUserss.removeIf([&](const Users &entry) { return entry.UserDataID == counts.UserDataID; });
        SetUserss.append(counts);
        SerializeDataManager::SaveData(m_folder, Name, SetUserss);
    }

private:
    static constexpr const char *Name = "UserAtter";
    static inline std::mutex s_lock;

    QList<Users> entries() const
    {
        return SerializeDataManager::LoadOrSetAside<QList<Users>>(m_folder, Name).value_or(QList<Users>());
    }

    QString m_folder;
};

std::optional<QList<Collection>> relationsWithUsers(FavoritesEnum kind)
{
    return Fetched(QK::WebAPI::Client::HttpApi::GetCollection(int(kind), 0, 0)).value;
}

// `counts` are the stored ones: what no reply tells stays.
std::optional<Users> fetchCounts(Users counts, qint64 ownId)
{
    const auto follows = relationsWithUsers(FavoritesEnum::关注), likes = relationsWithUsers(FavoritesEnum::点赞);
    if (!follows && !likes)
        return std::nullopt;

    const qint64 userId = counts.UserDataID;
    const bool own = userId == ownId;
    auto count = [](const auto &records, auto counted) { return records ? int(std::ranges::count_if(*records, counted)) : 0; };
    auto isOnUser = [&](const Collection &record) { return record.ContentId == userId; };
    if (follows) {
        counts.AttertCount = count(follows, [&](const Collection &record) { return record.UserId == userId; });
        counts.Attert1Count = count(follows, isOnUser);
    }
    if (const auto &third = own ? likes : follows)
        counts.Attert2Count = count(third, std::not_fn(isOnUser));

    auto isMine = [&](const Collection &record) { return !own && record.UserId == ownId && isOnUser(record); };
    const int mine = count(follows, isMine) + count(likes, isMine);
    if (mine > 0 || (follows && likes))
        counts.is_Atters = mine;
    return counts;
}
}

QString FollowCounts::UserMessagePath() { return SeverLoad::LocalAllPaths + "/BasicDetail"; }

void FollowCounts::storeFollowed(const QString &folder, qint64 userId, bool followed)
{
    const CountStore store(folder);
    if (const auto counts = store.find(userId))
        store.keep(withFollowed(*counts, followed));
}

void FollowCounts::load(qint64 userId)
{
    if (userId != m_counts.UserDataID)
        show({.UserDataID = userId}, false);
    if (SeverLoad::LocalAllPaths.isEmpty())
        return;
    const CountStore store(UserMessagePath());
    auto fetch = [store, userId, ownId = SeverLoad::PianoUser.Id] {
        return fetchCounts(store.find(userId).value_or(Users{.UserDataID = userId}), ownId);
    };
    m_load.start({.cached = [store, userId] { return store.find(userId); },
                  .fetch = fetch,
                  .store = [store](const Users &counts) { store.keep(counts); },
                  .show = [this](const Users &counts) { show(counts, true); },
                  .isEmpty = {}});
}

void FollowCounts::setFollowed(bool followed)
{
    if (followed == isFollowed())
        return;
    const Users counts = withFollowed(m_counts, followed);
    show(counts, true);
    m_owner->runWrite(
        "UserAtter", SeverLoad::Patience, [store = CountStore(UserMessagePath()), counts] { store.keep(counts); }, [](auto) {});
    if (m_load.isBusy()) // its answer may be older than this change
        m_load.reload();
    SetAlls::isReashAtter = true;
}

void FollowCounts::show(const Users &counts, bool known)
{
    m_counts = counts;
    m_known = known;
    emit changed();
}
