#pragma once
#include "engine/PaintedItem.h"

/// The lights of a CLR's buffer, side by side.
class LightStrip : public PaintedItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QByteArray lights MEMBER m_lights NOTIFY lightsChanged)
public:
    explicit LightStrip(QQuickItem *parent = nullptr);
    void paint(QPainter *painter) override;

signals:
    void lightsChanged();

private:
    QByteArray m_lights;
};
