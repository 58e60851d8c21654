#pragma once
#include <QQuickPaintedItem>
#include <QSGNode>

/// A QQuickPaintedItem that holds no picture while it is hidden: one as large as the screen takes 26 MB.
class PaintedItem : public QQuickPaintedItem {
public:
    using QQuickPaintedItem::QQuickPaintedItem;

protected:
    void itemChange(ItemChange change, const ItemChangeData &value) override
    {
        QQuickPaintedItem::itemChange(change, value);
        if (change == ItemVisibleHasChanged)
            update();
    }
    QSGNode *updatePaintNode(QSGNode *node, UpdatePaintNodeData *data) override
    {
        if (isVisible())
            return QQuickPaintedItem::updatePaintNode(node, data);
        releaseResources();
        delete node;
        return nullptr;
    }
};
