#pragma once
#include <QString>

class QQuickItem;

/// Pools of items, one for each type that they are made from, "Engine/Loadimage". Nothing takes from them: lists
/// recycle their rows by themselves. Main thread.
class PoolControll {
public:
    /// A visible item that was given back before, or a new one. The caller places it.
    static QQuickItem *Spawn(const QString &name);
    /// Hides it and keeps it for the next Spawn(). Ignores an item that is not handed out.
    static void UnSpawn(QQuickItem *obj);
};
