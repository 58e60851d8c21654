#include "engine/Stacking.h"

#include "engine/Scenes.h"

#include <QCoreApplication>
#include <QQuickWindow>

qreal Stacking::nextTurn()
{
    static qreal turn = 0;
    return turn += 1e-7;
}

QQuickItem *Stacking::sceneOf(QQuickItem *item)
{
    for (auto *above = item; above; above = above->parentItem())
        if (above->parentItem() && above->parentItem() == Scenes::get().stageItem())
            return above;
    return item;
}

bool Stacking::liesAbove(const QQuickItem *item, const QQuickItem *other)
{
    auto pathTo = [](const QQuickItem *end) {
        QList<const QQuickItem *> path;
        for (; end; end = end->parentItem())
            path.prepend(end);
        return path;
    };
    const auto path = pathTo(item), otherPath = pathTo(other);
    const auto [mine, theirs] = std::mismatch(path.begin(), path.end(), otherPath.begin(), otherPath.end());
    if (mine == path.end() || theirs == otherPath.end())
        return mine != path.end();
    if ((*mine)->z() != (*theirs)->z() || mine == path.begin())
        return (*mine)->z() > (*theirs)->z();
    const auto siblings = (*mine)->parentItem()->childItems();
    return siblings.indexOf(*mine) > siblings.indexOf(*theirs);
}

void StackedObject::componentComplete()
{
    for (QObject *above = parent(); above && !m_item; above = above->parent())
        m_item = qobject_cast<QQuickItem *>(above);
}

static std::vector<KeyboardLayer *> keyboardLayers;

KeyboardLayer::KeyboardLayer(QObject *parent) : StackedObject(parent) { keyboardLayers.push_back(this); }

KeyboardLayer::~KeyboardLayer()
{
    std::erase(keyboardLayers, this);
    handOverSoon();
}

void KeyboardLayer::componentComplete()
{
    StackedObject::componentComplete();
    if (!m_item)
        return;
    connect(m_item, &QQuickItem::visibleChanged, this, handOverSoon);
    connect(m_item, &QQuickItem::zChanged, this, handOverSoon);
    connect(this, &KeyboardLayer::activeChanged, this, handOverSoon);
    handOverSoon();
}

// Once for all that changes together.
void KeyboardLayer::handOverSoon()
{
    static bool waiting = false;
    if (qApp && !std::exchange(waiting, true))
        QMetaObject::invokeMethod(
            qApp,
            [] {
                waiting = false;
                handOver();
            },
            Qt::QueuedConnection);
}

KeyboardLayer *KeyboardLayer::around(QQuickItem *item)
{
    for (; item; item = item->parentItem())
        for (auto *layer : keyboardLayers)
            if (layer->m_item == item)
                return layer;
    return nullptr;
}

void KeyboardLayer::handOver()
{
    auto *top = topmost(keyboardLayers, [](auto *layer) { return layer->m_active; });
    if (!top || !top->m_item->window())
        return;
    auto *focus = top->m_item->window()->activeFocusItem();
    auto *holder = around(focus);
    if (holder == top)
        return;
    if (holder && holder->m_active)
        holder->m_lastFocus = focus;
    const auto last = std::exchange(top->m_lastFocus, nullptr);
    (last && last->isVisible() ? last : top->m_item)->forceActiveFocus();
}

bool KeyboardLayer::tabPastCovered(bool forward)
{
    auto *top = topmost(keyboardLayers, [](auto *layer) { return layer->m_active; });
    auto *focus = top && top->m_item->window() ? top->m_item->window()->activeFocusItem() : nullptr;
    if (!focus)
        return false;
    QSet<QQuickItem *> covered;
    auto *next = focus->nextItemInFocusChain(forward);
    for (; next && Stacking::liesAbove(top->m_item, next); next = next->nextItemInFocusChain(forward)) {
        if (covered.contains(next)) // there is nothing else
            return true;
        covered += next;
    }
    // From an item that is no stop of its own, as a layer is, Qt would begin with the window's first one.
    if (!next || (covered.isEmpty() && focus->activeFocusOnTab()))
        return false;
    next->forceActiveFocus(forward ? Qt::TabFocusReason : Qt::BacktabFocusReason);
    return true;
}
