#pragma once
#include "practice/mole/MoleDrawing.h"

/// Sky, hills, a fence and a lawn with flowers, for any width and height.
class Meadow : public MoleDrawing {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(double horizon MEMBER m_horizon NOTIFY looksChanged) // the y at which the lawn begins
    Q_PROPERTY(double unit MEMBER m_unit NOTIFY looksChanged)       // pixels for one unit of the drawing; a tree is 220 high
public:
    Meadow() { setOpaquePainting(true); }
    void paint(QPainter *painter) override;

private:
    double m_horizon = 0, m_unit = 1;
};
