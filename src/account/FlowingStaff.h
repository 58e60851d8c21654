#pragma once
#include "engine/PaintedItem.h"

#include <QColor>

/// The picture of the login scene: a staff that flows like a string, with a melody on it, written from left to right
/// as `written` goes from 0 to 1.
class FlowingStaff : public PaintedItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(qreal written MEMBER m_written NOTIFY changed)
    Q_PROPERTY(qreal space MEMBER m_space NOTIFY changed) // between two lines, at their widest
    Q_PROPERTY(QColor line MEMBER m_line NOTIFY changed)
    Q_PROPERTY(QColor ink MEMBER m_ink NOTIFY changed)
    Q_PROPERTY(QColor accent MEMBER m_accent NOTIFY changed)
public:
    explicit FlowingStaff(QQuickItem *parent = nullptr);
    void paint(QPainter *painter) override;

signals:
    void changed();

private:
    QPointF at(qreal x, qreal place) const;
    qreal m_written = 1, m_space = 40;
    QColor m_line, m_ink, m_accent;
};
