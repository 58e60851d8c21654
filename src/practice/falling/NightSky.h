#pragma once
#include "engine/PaintedItem.h"

/// What the diamonds fall through: an evening sky with moon and stars over hills, and a lane for each octave of the keyboard
/// below it. Painted once.
class NightSky : public PaintedItem {
    Q_OBJECT
    QML_ELEMENT
public:
    explicit NightSky(QQuickItem *parent = nullptr);
    void paint(QPainter *painter) override;

private:
    void paintStars(QPainter &painter) const;
    void paintMoon(QPainter &painter) const;
    void paintHills(QPainter &painter) const;
    void paintLanes(QPainter &painter) const;
};

/// Three of the game's diamonds among sparks, as an ornament.
class GemCluster : public PaintedItem {
    Q_OBJECT
    QML_ELEMENT
public:
    using PaintedItem::PaintedItem;
    void paint(QPainter *painter) override;
};
