#pragma once
#include "engine/Guarded.h"
#include "engine/pools/ObjectPool.h"

#include <QQmlComponent>
#include <QQuickItem>

#include <map>
#include <memory>

namespace Pools {

/// Pools of items, one for each component that they are made from. (Lists need none: they recycle their rows.) An item
/// that ends is forgotten, and a pool ends with its component. Main thread.
class PoolManager : public GuardedObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
public:
    using Pool = ObjectPool<QQuickItem *>;

    static PoolManager &Instance();
    static PoolManager *create(QQmlEngine *, QJSEngine *);

    /// Every so many seconds the pools of Get() that have nothing handed out are dropped; 0 turns that off.
    double RefreshTime = 15;

    /// A visible item without a place. Throws when the component gives no item.
    QQuickItem *Get(QQmlComponent *prefab);
    /// The same, as a child of `root`, at a position within it.
    Q_INVOKABLE QQuickItem *Get(QQmlComponent *prefab, QPointF position, qreal rotation, QQuickItem *root);
    /// Hides it and keeps it for the next Get(). Throws for an item that Get() didn't hand out.
    Q_INVOKABLE void Release(QQuickItem *item) { giveBack(m_timed, item); }
    Pool &GetPool(QQmlComponent *prefab) { return shelf(m_timed, prefab).pool; }

    /// As above, with pools that are never dropped.
    QQuickItem *GetAll(QQmlComponent *prefab) { return take(m_lasting, prefab); }
    void ReleaseAll(QQuickItem *item) { giveBack(m_lasting, item); }
    Pool &GetAllPool(QQmlComponent *prefab) { return shelf(m_lasting, prefab).pool; }

    /// One pass of the timed clearing.
    void ClearObjectPool();

private:
    struct Shelf {
        explicit Shelf(QQmlComponent *prefab);
        QQuickItem *make(QQmlComponent *prefab);
        Pool pool;
        QObject holder; // owns the items that have no place
    };
    using Shelves = std::map<QQmlComponent *, std::unique_ptr<Shelf>>;

    PoolManager() = default;
    static Shelf &shelf(Shelves &shelves, QQmlComponent *prefab);
    static QQuickItem *take(Shelves &shelves, QQmlComponent *prefab);
    static void giveBack(Shelves &shelves, QQuickItem *item);
    void startClearing();

    Shelves m_timed, m_lasting;
    QMetaObject::Connection m_clearing;
};

} // namespace Pools
