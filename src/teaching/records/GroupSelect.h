#pragma once
#include <QString>

/// The entry for the practice history in a group's menu.
class GroupSelect {
public:
    /// The owner gets the room's openings, everybody else their own records.
    static void OnHistoryClick(const QString &groupId);
};
