#include "works/creations/WorksCache.h"

#include "webapi/SerializeDataManager.h"
#include "works/editor/Drafts.h"

static constexpr const char *WorksStore = "CreativeCenterList";

WorksCache::WorksCache(const QString &userFolder) : m_folder(Drafts(userFolder).folder()) {}

std::optional<WorksCache::Works> WorksCache::read() const
{
    return SerializeDataManager::LoadOrSetAside<Works>(m_folder, WorksStore);
}

void WorksCache::write(const Works &works) const { SerializeDataManager::SaveData(m_folder, WorksStore, works); }

void WorksCache::forget(qint64 workId) const
{
    auto works = read();
    if (works && works->removeIf([workId](const auto &work) { return work.Id == workId; }))
        write(*works);
}
