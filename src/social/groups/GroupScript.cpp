#include "social/groups/GroupScript.h"

#include "social/groups/Groups.h"

void GroupScript::Awake()
{
    connect(&Groups::get(), &Groups::changed, this, &GroupScript::followGroups);
    connect(&Groups::get(), &Groups::left, this, [this](const QString &id) {
        if (id == groupId())
            emit finished();
    });
    Groups::get().ensureLoaded();
}

void GroupScript::setGroupId(const QString &id)
{
    m_group = {};
    m_group.id = id;
    followGroups();
}

void GroupScript::followGroups()
{
    // A group that is gone stays as it was while its page slides out.
    if (const auto *known = Groups::get().find(groupId()))
        m_group = *known;
    emit groupChanged();
}
