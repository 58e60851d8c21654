#pragma once
#include "engine/FrameClock.h"

#include <QQuickItem>

/// Drifts to the left with what it holds, `speed` pixels a second, and destroys itself once all of it is 200 beyond the
/// screen's left edge.
class WindomAnimate : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(qreal speed MEMBER m_speed NOTIFY speedChanged)
public:
    static constexpr qreal leftBorder = -200;

    explicit WindomAnimate(QQuickItem *parent = nullptr) : QQuickItem(parent)
    {
        connect(&FrameClock::get(), &FrameClock::frame, this, &WindomAnimate::drift);
    }

signals:
    void speedChanged();

private:
    void drift(double dt);
    qreal m_speed = 100;
};
