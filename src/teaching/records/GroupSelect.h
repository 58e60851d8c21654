#pragma once
#include "engine/SceneScript.h"

/// The entry for the practice history in a group's menu.
class GroupSelect : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
public:
    /// The owner gets the room's openings, everybody else their own records.
    Q_INVOKABLE static void OnHistoryClick(const QString &groupId);
};
