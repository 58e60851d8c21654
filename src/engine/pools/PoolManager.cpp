#include "engine/pools/PoolManager.h"

#include "engine/FrameClock.h"

#include <QQmlEngine>

namespace Pools {

PoolManager &PoolManager::Instance()
{
    static auto *manager = new PoolManager;
    return *manager;
}

PoolManager *PoolManager::create(QQmlEngine *, QJSEngine *)
{
    QJSEngine::setObjectOwnership(&Instance(), QJSEngine::CppOwnership);
    return &Instance();
}

PoolManager::Shelf::Shelf(QQmlComponent *prefab) : pool([this, prefab] { return make(prefab); })
{
    pool.PoolName = (prefab->objectName().isEmpty() ? prefab->url().fileName() : prefab->objectName()).toStdString();
}

QQuickItem *PoolManager::Shelf::make(QQmlComponent *prefab)
{
    QObject *made = prefab->create(prefab->creationContext());
    auto *item = qobject_cast<QQuickItem *>(made);
    if (!item) {
        delete made;
        throw std::runtime_error(pool.PoolName + " gives no item: " + prefab->errorString().toStdString());
    }
    QJSEngine::setObjectOwnership(item, QJSEngine::CppOwnership);
    item->setParent(&holder);
    connect(item, &QObject::destroyed, &holder, [this, item] { pool.forget(item); });
    return item;
}

PoolManager::Shelf &PoolManager::shelf(Shelves &shelves, QQmlComponent *prefab)
{
    if (!prefab)
        throw std::invalid_argument("a pool needs a component");
    auto &found = shelves[prefab];
    if (!found) {
        found = std::make_unique<Shelf>(prefab);
        connect(prefab, &QObject::destroyed, &found->holder, [&shelves, prefab] { shelves.extract(prefab); });
    }
    return *found;
}

QQuickItem *PoolManager::take(Shelves &shelves, QQmlComponent *prefab)
{
    QQuickItem *item = shelf(shelves, prefab).pool.Get();
    item->setVisible(true);
    return item;
}

void PoolManager::giveBack(Shelves &shelves, QQuickItem *item)
{
    const auto owner =
        std::ranges::find_if(shelves, [&](const auto &entry) { return entry.second->pool.UserDict().contains(item); });
    if (owner == shelves.end())
        throw std::invalid_argument("不存在" + QDebug::toString(static_cast<QObject *>(item)).toStdString() + "相关对象池");
    item->setVisible(false);
    item->setParentItem(nullptr);
    item->setParent(&owner->second->holder);
    owner->second->pool.Release(item);
}

QQuickItem *PoolManager::Get(QQmlComponent *prefab)
{
    QQuickItem *item = take(m_timed, prefab);
    if (RefreshTime > 0 && !m_clearing)
        startClearing();
    return item;
}

QQuickItem *PoolManager::Get(QQmlComponent *prefab, QPointF position, qreal rotation, QQuickItem *root)
{
    QQuickItem *item = Get(prefab);
    item->setPosition(position);
    item->setRotation(rotation);
    item->setParentItem(root);
    if (root)
        item->setParent(root);
    return item;
}

void PoolManager::startClearing()
{
    Debugger::Log("ObjectPool:开始刷新，定时清除不活跃对象");
    m_clearing = connect(&FrameClock::get(), &FrameClock::frame, this, [this, waited = 0.0](double dt) mutable {
        if (RefreshTime <= 0 || (waited += dt) < RefreshTime)
            return;
        waited = 0;
        ClearObjectPool();
    });
}

void PoolManager::ClearObjectPool()
{
    std::vector<QQmlComponent *> idle;
    for (const auto &[prefab, shelf] : m_timed) {
        if (!shelf->pool.UserDict().empty())
            continue;
        Debugger::Log("ObjectPool:" + shelf->pool.PoolName + "不活跃删除该池子");
        idle.push_back(prefab);
    }
    for (QQmlComponent *prefab : idle)
        m_timed.extract(prefab); // out of the map before its items end: they may hold components of other pools
    if (m_timed.empty() && disconnect(std::exchange(m_clearing, {})))
        Debugger::Log("ObjectPool:清空池子，停止刷新");
}

} // namespace Pools
