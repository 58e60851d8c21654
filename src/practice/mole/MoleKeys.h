#pragma once
#include "practice/mole/MoleDrawing.h"

/// The keys of the holes from C3 upwards, each with the sign of its hole. The key of `hole` is lit.
class MoleKeys : public MoleDrawing {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(int first MEMBER m_first NOTIFY looksChanged) // the hole of the first key: a C
    Q_PROPERTY(int count MEMBER m_count NOTIFY looksChanged)
public:
    void paint(QPainter *painter) override;

private:
    int m_first = 0, m_count = 21;
};
