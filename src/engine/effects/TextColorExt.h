#pragma once
#include "engine/PaintedItem.h"

#include <QBrush>
#include <QImage>
#include <QQuickItemGrabResult>

/// A colour gradient over the shape of the item in which it is declared, whatever that is:
///     Label { text: "琴房"; TextColorExt { color: Theme.accent } }
/// With `isMid` each line of text (or the whole item) runs from its own colour to `color` in the middle and back.
/// Without, it runs from its own colour at the bottom (or left) to `color` at the top (or right).
/// Colours may change in every frame. The shape is taken anew when the item's size, text, font or picture changes;
/// call refresh() after other changes of it.
class TextColorExt : public PaintedItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(Direction mDirection MEMBER m_direction NOTIFY directionChanged)
    Q_PROPERTY(QColor color MEMBER m_color NOTIFY colorChanged)
    Q_PROPERTY(bool isMid MEMBER m_isMid NOTIFY isMidChanged)
public:
    enum Direction { Vertical, Horizontal };
    Q_ENUM(Direction)

    explicit TextColorExt(QQuickItem *parent = nullptr);
    void paint(QPainter *painter) override;

public slots:
    void refresh();

signals:
    void directionChanged();
    void colorChanged();
    void isMidChanged();

protected:
    void componentComplete() override;
    void itemChange(ItemChange change, const ItemChangeData &value) override;
    void updatePolish() override;

private:
    void takeShape(const QImage &picture);
    QLinearGradient gradient() const;

    Direction m_direction = Vertical;
    QColor m_color = Qt::white;
    bool m_isMid = true;
    QImage m_shape;
    QRectF m_ink; // the part of the item that is drawn on
    int m_lines = 1;
    QSharedPointer<QQuickItemGrabResult> m_grab;
};
