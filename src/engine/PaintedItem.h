#pragma once
#include "engine/Design.h"

#include <QQuickPaintedItem>
#include <QQuickWindow>
#include <QSGNode>
#include <QtQml/qqmlregistration.h>

/// A QQuickPaintedItem that holds no picture while it is hidden: one as large as the screen takes 26 MB. It is painted
/// in the pixels of the display, so that a zoomed window shows its lines smooth.
class PaintedItem : public QQuickPaintedItem {
    Q_OBJECT
    QML_ANONYMOUS
public:
    explicit PaintedItem(QQuickItem *parent = nullptr) : QQuickPaintedItem(parent)
    {
        connect(&Design::get(), &Design::zoomChanged, this, &PaintedItem::fitTexture);
    }

    /// Qt would forget that the whole item is to be painted when a part follows before the next frame.
    void update(const QRect &part = {})
    {
        m_paintsAll |= part.isNull();
        QQuickPaintedItem::update(m_paintsAll ? QRect() : part);
    }

protected:
    void itemChange(ItemChange change, const ItemChangeData &value) override
    {
        QQuickPaintedItem::itemChange(change, value);
        if (change == ItemVisibleHasChanged || change == ItemSceneChange)
            fitTexture();
    }
    void geometryChange(const QRectF &now, const QRectF &before) override
    {
        QQuickPaintedItem::geometryChange(now, before);
        if (now.size() != before.size())
            fitTexture();
    }
    QSGNode *updatePaintNode(QSGNode *node, UpdatePaintNodeData *data) override
    {
        m_paintsAll = false;
        if (isVisible())
            return QQuickPaintedItem::updatePaintNode(node, data);
        releaseResources();
        delete node;
        return nullptr;
    }

private:
    void fitTexture() // Qt multiplies the size by the window's pixel ratio
    {
        const qreal zoom = Design::get().zoom() / (window() ? window()->effectiveDevicePixelRatio() : 1);
        setTextureSize(zoom == 1 ? QSize() : (size() * zoom).toSize().expandedTo({1, 1}));
        update();
    }

    bool m_paintsAll = false;
};
