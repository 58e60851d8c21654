#include "works/creations/CreateCollect.h"

static bool isOfKind(const CollectAll &entry, int kind)
{
    switch (kind) {
    case CreateCollect::NotChosen: return true;
    case CreateCollect::Works: return entry.creative.has_value();
    case CreateCollect::Songs: return entry.hasSong();
    default: return false;
    }
}

static QList<CollectAll> ofKind(QList<CollectAll> entries, CreateCollect::Kind kind)
{
    entries.removeIf([kind](const CollectAll &entry) { return !isOfKind(entry, kind); });
    return entries;
}

CreateCollect::CreateCollect(SceneScript *owner, Kind kind)
    : GuardedObject(owner), m_kind(kind), m_tiles(owner, {.firstWindow = TilesPerRow})
{}

void CreateCollect::SetItemMusic(const QList<CollectAll> &music) { m_tiles.update(ofKind(music, Songs)); }

void CreateCollect::SetItemCreate(const QList<CollectAll> &create) { m_tiles.update(ofKind(create, Works)); }

void CreateCollect::OnAllDataClick()
{
    ID = m_kind;
    emit allWanted(NameTitle() + "收藏");
}

DataSoureTui::DataSoureTui(SceneScript *owner)
    : PagedList(owner, {.firstWindow = All, .takes = [](const CollectAll &entry) { return isOfKind(entry, CreateCollect::ID); }})
{}
