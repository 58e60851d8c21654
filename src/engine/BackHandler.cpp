#include "engine/BackHandler.h"

#include <algorithm>
#include <vector>

static std::vector<BackHandler *> backHandlers; // the latest shown last

BackHandler::BackHandler(QObject *parent) : QObject(parent) { backHandlers.push_back(this); }
BackHandler::~BackHandler() { std::erase(backHandlers, this); }

void BackHandler::componentComplete()
{
    for (QObject *o = parent(); o && !item; o = o->parent())
        item = qobject_cast<QQuickItem *>(o);
    if (!item)
        return;
    connect(item, &QQuickItem::visibleChanged, this, &BackHandler::rise);
    connect(this, &BackHandler::enabledChanged, this, &BackHandler::rise);
    rise();
}

// A scene that comes back shows all its pages at once: these keep their order among themselves.
void BackHandler::rise()
{
    if (!enabled || !item || !item->isVisible() || std::exchange(rising, true))
        return;
    QMetaObject::invokeMethod(
        this,
        [] {
            std::stable_partition(backHandlers.begin(), backHandlers.end(), [](auto *handler) { return !handler->rising; });
            for (auto *handler : backHandlers)
                handler->rising = false;
        },
        Qt::QueuedConnection);
}

bool BackHandler::goBack()
{
    for (auto it = backHandlers.rbegin(); it != backHandlers.rend(); ++it)
        if ((*it)->enabled && (*it)->item && (*it)->item->isVisible()) {
            emit(*it)->back();
            return true;
        }
    return false;
}

bool BackSwipe::release(QPointF at, QSizeF screen)
{
    const QPointF start = std::exchange(from, QPointF(1e9, 0));
    const double unit = std::min(screen.width(), screen.height()) / 1242;
    return start.x() <= 100 * unit && std::abs(at.y() - start.y()) < 200 * unit && at.x() - start.x() > screen.width() / 3;
}
