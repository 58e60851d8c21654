#pragma once
#include "engine/PaintedItem.h"

#include <array>

/// 128 spectrum bars that jump up with the sound and sink slowly, and a line that follows it at once.
class AudioVisualization : public PaintedItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QColor barColor MEMBER m_barColor NOTIFY colorsChanged)
    Q_PROPERTY(QColor lineColor MEMBER m_lineColor NOTIFY colorsChanged)
public:
    static constexpr int Bins = 128, Window = 2 * Bins;
    using Heights = std::array<float, Bins>; // 0 to 100

    explicit AudioVisualization(QQuickItem *parent = nullptr);

    /// The sound just now, one channel from -1 to 1: the last 256 samples count. It holds until the next call; an empty
    /// list is silence.
    Q_INVOKABLE void setSamples(const QList<qreal> &sound);
    const Heights &bars() const { return m_bars; }
    void paint(QPainter *painter) override;

signals:
    void colorsChanged();

private:
    void followLine();

    Heights m_line{}, m_bars{};
    QColor m_barColor = Qt::gray, m_lineColor = Qt::black;
};
