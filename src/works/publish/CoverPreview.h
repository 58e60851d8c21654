#pragma once
#include "engine/PaintedItem.h"

#include <QImage>

/// Shows the whole of a picture that is in memory, in the middle of the item.
class CoverPreview : public PaintedItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QVariant picture READ picture WRITE setPicture NOTIFY pictureChanged) // a QImage
    Q_PROPERTY(qreal radius MEMBER m_radius)
public:
    using PaintedItem::PaintedItem;

    QVariant picture() const { return m_picture; }
    void setPicture(const QVariant &picture);
    void paint(QPainter *painter) override;

signals:
    void pictureChanged();

private:
    QImage m_picture;
    qreal m_radius = 0;
};
