/*
 * Moves an item left with the frame clock and deletes it once its contents have passed
 * `leftBorder`.
 */
#include "engine/effects/WindomAnimate.h"

#include "engine/Scenes.h"

void WindomAnimate::drift(double dt)
{
    if (!window() || !isVisible())
        return;
    setX(x() - m_speed * dt);
    // Children may reach beyond the item's own width, so the farther edge counts.
    const QPointF rightEnd(std::max(width(), childrenRect().right()), 0);
    if (mapToItem(Scenes::get().stageItem(), rightEnd).x() <= leftBorder)
        deleteLater();
}
