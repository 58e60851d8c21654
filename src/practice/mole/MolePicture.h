#pragma once
#include "practice/mole/MoleDrawing.h"

/// A mole from the belly up, 10 wide to 11 high, with a scarf in the colour of its hole's note.
class MolePicture : public MoleDrawing {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(int kind MEMBER m_kind NOTIFY looksChanged) // 0 to 3: its fur, and what it has on its head
    Q_PROPERTY(Face face MEMBER m_face NOTIFY looksChanged)
public:
    enum Face { Smiling, Laughing, Cheeky, Dizzy, Asleep };
    Q_ENUM(Face)

    void paint(QPainter *painter) override;

private:
    int m_kind = 0;
    Face m_face = Smiling;
};
