#pragma once
#include "engine/PaintedItem.h"

/// The grey over the picture of Headdispose, and the outline of its disc.
class DiscShade : public PaintedItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(qreal showPercent MEMBER m_showPercent NOTIFY showPercentChanged)
    Q_PROPERTY(int segements MEMBER m_segments NOTIFY segementsChanged)
public:
    static constexpr QColor GRAY_COLOR{60, 60, 60};

    explicit DiscShade(QQuickItem *parent = nullptr);
    /// What the picture is multiplied with at the centre: white at 1, GRAY_COLOR at 0.
    QColor GetOriginColor() const;
    bool contains(const QPointF &point) const override;
    void paint(QPainter *painter) override;

signals:
    void showPercentChanged();
    void segementsChanged();

private:
    QPolygonF rim(int firstSegment, int lastSegment) const;
    int segments() const { return std::max(3, m_segments); }
    qreal share() const { return std::clamp(m_showPercent, 0.0, 1.0); }

    qreal m_showPercent = 1;
    int m_segments = 100;
};
