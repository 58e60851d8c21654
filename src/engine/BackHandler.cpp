#include "engine/BackHandler.h"

#include <algorithm>
#include <vector>

static std::vector<BackHandler *> backHandlers;

BackHandler::BackHandler(QObject *parent) : StackedObject(parent) { backHandlers.push_back(this); }
BackHandler::~BackHandler() { std::erase(backHandlers, this); }

bool BackHandler::goBack()
{
    auto *top = topmost(backHandlers, [](auto *handler) { return handler->m_enabled; });
    if (top)
        emit top->back();
    return top;
}

bool BackSwipe::release(QPointF at, QSizeF screen)
{
    const QPointF start = std::exchange(m_from, QPointF(1e9, 0));
    const double unit = std::min(screen.width(), screen.height()) / 1242;
    return start.x() <= 100 * unit && std::abs(at.y() - start.y()) < 200 * unit && at.x() - start.x() > screen.width() / 3;
}
