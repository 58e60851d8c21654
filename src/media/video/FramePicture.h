#pragma once
#include <QImage>
#include <QQuickItem>

/// Moving pictures, as large as fit into the item. They are asked for in the pixels of the display, so that the main
/// thread has nothing to scale.
class FramePicture : public QQuickItem {
    Q_OBJECT
    QML_ANONYMOUS
public:
    explicit FramePicture(QQuickItem *parent = nullptr);

protected:
    virtual QImage frame() const = 0;
    virtual void setView(QSize pixels, bool shown) = 0;
    void tellView();
    void itemChange(ItemChange change, const ItemChangeData &value) override;
    QSGNode *updatePaintNode(QSGNode *node, UpdatePaintNodeData *) override;
};
