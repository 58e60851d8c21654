#pragma once
#include "engine/PaintedItem.h"

/// A drawing of the moles' world. It is painted when its looks change; what moves is the item.
class MoleDrawing : public PaintedItem {
    Q_OBJECT
    QML_ANONYMOUS
    Q_PROPERTY(int hole MEMBER m_hole NOTIFY looksChanged) // the note that it stands for or points out; -1 for none
public:
    explicit MoleDrawing(QQuickItem *parent = nullptr) : PaintedItem(parent)
    {
        connect(this, &MoleDrawing::looksChanged, this, [this] { update(); });
    }

signals:
    void looksChanged();

protected:
    int m_hole = -1;
};
