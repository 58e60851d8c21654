#pragma once
#include "lists/PagedList.h"
#include "social/groups/Groups.h"

/// The page behind the settings drawer's entry for practice rooms: asks which of the user's own groups is meant.
class RoomGroups : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(ListSource *groups READ groups CONSTANT)
public:
    static constexpr const char *PageName = "PracticeRoomGroups";

    ListSource *groups() { return &m_groups; }
    /// Opens the set-up page.
    Q_INVOKABLE static void choose(const QString &groupId);

    void Awake() override;

private:
    PagedList<im::Group> m_groups{this, {.takes = [](const im::Group &group) {
                                      return group.type == im::GroupType::Chat && group.myRole == im::Role::Owner;
                                  }}};
};
