#pragma once
#include "engine/SceneScript.h"

#include <QPointF>

/// Lets an item be dragged, and glide to rest when it is let go. The item follows `position` and reports its pointer:
///     PressArea { x: glide.position.x; y: glide.position.y; PullableScrollView { id: glide }
///                 onDown: glide.OnPointerDown(mapToItem(parent, point)) ... }
/// Points are those of the item's parent.
class PullableScrollView : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QPointF position READ position WRITE setPosition NOTIFY positionChanged)
    Q_PROPERTY(double smoothTime MEMBER SmoothTime NOTIFY smoothTimeChanged)
public:
    double SmoothTime = 1; ///< seconds that a glide lasts

    Q_INVOKABLE void OnPointerDown(QPointF pointer);
    Q_INVOKABLE void OnDrag(QPointF pointer);
    Q_INVOKABLE void OnPointerUp() { m_gliding = true; }

    QPointF position() const { return m_position; }
    void setPosition(QPointF position);
    void Update(double dt) override;

signals:
    void positionChanged();
    void smoothTimeChanged();

private:
    QPointF m_position, m_grip;
    QPointF m_velocity; // per frame
    double m_glideSeconds = 0;
    bool m_gliding = false;
};
