#pragma once
#include "engine/PaintedItem.h"

#include <QColor>

/// The picture of the login scene: a staff that flows like a string, with a melody on it, written from left to right
/// as `written` goes from 0 to 1.
class FlowingStaff : public PaintedItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(qreal written MEMBER written NOTIFY changed)
    Q_PROPERTY(qreal space MEMBER space NOTIFY changed) // between two lines, at their widest
    Q_PROPERTY(QColor line MEMBER line NOTIFY changed)
    Q_PROPERTY(QColor ink MEMBER ink NOTIFY changed)
    Q_PROPERTY(QColor accent MEMBER accent NOTIFY changed)
public:
    explicit FlowingStaff(QQuickItem *parent = nullptr);
    void paint(QPainter *painter) override;

signals:
    void changed();

private:
    QPointF at(qreal x, qreal place) const;
    qreal written = 1, space = 40;
    QColor line, ink, accent;
};
