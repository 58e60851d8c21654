#pragma once
#include "engine/PaintedItem.h"

#include <QColor>
#include <QPainter>
#include <QPainterPath>

/// A dark layer with a round hole.
class GuideShade : public PaintedItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QPointF centre MEMBER m_centre NOTIFY changed)
    Q_PROPERTY(qreal radius MEMBER m_radius NOTIFY changed)
    Q_PROPERTY(QColor color MEMBER m_color NOTIFY changed)
public:
    explicit GuideShade(QQuickItem *parent = nullptr) : PaintedItem(parent)
    {
        connect(this, &GuideShade::changed, this, [this] { update(); });
    }
    /// The shown item of that objectName within `root`, or null.
    Q_INVOKABLE static QQuickItem *shownItem(QQuickItem *root, const QString &name)
    {
        if (!root->isVisible() || name.isEmpty())
            return nullptr;
        if (root->objectName() == name)
            return root;
        for (auto *child : root->childItems())
            if (auto *found = shownItem(child, name))
                return found;
        return nullptr;
    }
    void paint(QPainter *painter) override
    {
        QPainterPath path;
        path.addRect(boundingRect());
        path.addEllipse(m_centre, m_radius, m_radius);
        painter->setRenderHint(QPainter::Antialiasing);
        painter->fillPath(path, m_color);
    }

signals:
    void changed();

private:
    QPointF m_centre;
    qreal m_radius = 0;
    QColor m_color;
};
