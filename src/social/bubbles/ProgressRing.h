#pragma once
#include "engine/PaintedItem.h"

/// A ring that fills clockwise from its top, `value` from 0 to 1.
class ProgressRing : public PaintedItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(double value MEMBER m_value NOTIFY lookChanged)
    Q_PROPERTY(double thickness MEMBER m_thickness NOTIFY lookChanged)
    Q_PROPERTY(QColor color MEMBER m_color NOTIFY lookChanged)
    Q_PROPERTY(QColor track MEMBER m_track NOTIFY lookChanged)
public:
    explicit ProgressRing(QQuickItem *parent = nullptr);
    void paint(QPainter *painter) override;

signals:
    void lookChanged();

private:
    double m_value = 0, m_thickness = 8;
    QColor m_color, m_track = Qt::transparent;
};
