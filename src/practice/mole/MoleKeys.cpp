#include "practice/mole/MoleKeys.h"

#include "practice/mole/Crayon.h"

void MoleKeys::paint(QPainter *painter)
{
    constexpr double Height = 280;
    constexpr int MiddleCHole = 7;
    const QSizeF box(Height * width() / height(), Height);
    const double pitch = box.width() / m_count;
    Crayon crayon(*painter, size(), box);
    for (int i = 0; i < m_count; ++i) {
        const int hole = m_first + i;
        const bool isLit = hole == m_hole;
        const QPointF sign((i + 0.5) * pitch, 184);
        const double radius = std::min(40.0, 0.38 * pitch);
        crayon.outline(0);
        crayon.box({i * pitch + 2, -20, pitch - 4, Height + 18}, 16, isLit ? Crayon::noteColour(hole) : QColor(Crayon::Cream));
        if (isLit)
            crayon.dot(sign, radius + 7, QColor(Crayon::Cream));
        crayon.noteSign(sign, radius, hole);
        const QString name = hole == MiddleCHole ? "中央C" : Crayon::keyName(hole);
        crayon.text({sign.x(), 250}, 30, name, isLit ? Crayon::inkOn(hole) : QColor(Crayon::PaleInk));
    }
    for (int i = 1; i < m_count; ++i)
        if (i % 7 != 0 && i % 7 != 3) // no black key lies below C and F
            crayon.box({(i - 0.28) * pitch, -20, 0.56 * pitch, 148}, 12, QColor(0x3a2c26));
}
