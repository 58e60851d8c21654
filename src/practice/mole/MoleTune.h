#pragma once
#include "practice/mole/MoleDrawing.h"

/// A tune as a string of beads that rises and falls with it, each in the colour of its note.
class MoleTune : public MoleDrawing {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QVariantList holes MEMBER m_holes NOTIFY looksChanged)
public:
    void paint(QPainter *painter) override;

private:
    QVariantList m_holes;
};
