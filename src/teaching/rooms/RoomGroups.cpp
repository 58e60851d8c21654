#include "teaching/rooms/RoomGroups.h"

#include "engine/Pages.h"
#include "teaching/rooms/PracticeRoom.h"

static const PageEntry roomGroupsPage{RoomGroups::PageName, "Teaching/RoomGroupsPage"};

void RoomGroups::Awake()
{
    Groups::get().ensureLoaded();
    m_groups.follow(Groups::get().load());
    m_groups.Init(Groups::get().all());
    connect(&Groups::get(), &Groups::changed, this, [this] { m_groups.update(Groups::get().all()); });
}

void RoomGroups::choose(const QString &groupId) { PracticeRoom::open(groupId); }
