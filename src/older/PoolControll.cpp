#include "older/PoolControll.h"

#include "engine/Scenes.h"
#include "engine/pools/PoolManager.h"

#include <QQmlEngine>

using Pools::PoolManager;

// It belongs to the engine, and the pool ends with it.
static QQmlComponent *poolTemplate(const QString &name)
{
    auto *engine = Scenes::get().qmlEngine();
    const QString mark = "pool of " + name;
    auto *found = engine->findChild<QQmlComponent *>(mark, Qt::FindDirectChildrenOnly);
    if (!found) {
        found = new QQmlComponent(engine, Scenes::fileOf(name), QQmlComponent::PreferSynchronous, engine);
        found->setObjectName(mark);
    }
    return found;
}

QQuickItem *PoolControll::Spawn(const QString &name) { return PoolManager::Instance().GetAll(poolTemplate(name)); }

void PoolControll::UnSpawn(QQuickItem *obj)
{
    try {
        PoolManager::Instance().ReleaseAll(obj);
    } catch (const std::invalid_argument &) {
    }
}
