#include "practice/mole/MoleProp.h"

#include "practice/mole/Crayon.h"

namespace {

void drawHoleSign(Crayon &crayon, int hole)
{
    const char *const syllables[] = {"do", "re", "mi", "fa", "sol", "la", "si"};
    crayon.outline(3, 0x7a4b2a);
    crayon.box({58, 116, 196, 50}, 25, QColor(Crayon::Cream));
    crayon.text({148, 139}, 36, syllables[hole % 7], Crayon::Outline);
    crayon.text({213, 142}, 28, Crayon::keyName(hole), Crayon::PaleInk);
    crayon.noteSign({78, 141}, 35, hole);
}

/// In a box of 300 x 180.
void drawMound(Crayon &crayon, int hole, bool nearHalfOnly)
{
    const QPointF opening(150, 54);
    if (nearHalfOnly)
        crayon.painter().setClipRect(QRectF(0, opening.y(), 300, 180));
    else
        crayon.oval({150, 94}, 149, 56, QColor(40, 90, 30, 50));

    QPainterPath earth;
    for (int lump = 0; lump <= 14; ++lump) {
        const auto at = [](double step, double reach) {
            const double angle = step * 2 * M_PI / 14;
            return QPointF(150 + 135 * reach * std::cos(angle), 72 + 58 * reach * std::sin(angle));
        };
        lump == 0 ? earth.moveTo(at(0, 1)) : earth.quadTo(at(lump - 0.5, 1.17), at(lump, 1));
    }
    QLinearGradient soil(0, 10, 0, 135);
    soil.setStops({{0, 0xd9a468}, {1, 0xb0733f}});
    crayon.outline(3.5, 0x7a4b2a);
    crayon.shape(earth, soil);
    crayon.outline(0);
    for (const QPointF pebble : {QPointF(40, 88), {62, 106}, {246, 100}, {266, 78}, {228, 112}})
        crayon.oval(pebble, 7, 4.5, QColor(0xe8c08c));

    QLinearGradient depth(0, 20, 0, 80);
    depth.setStops({{0, 0x6b4226}, {1, 0x24140d}});
    crayon.outline(4, 0x7a4b2a);
    crayon.oval(opening, 104, 32, depth);
    if (nearHalfOnly) {
        crayon.outline(0);
        crayon.painter().setCompositionMode(QPainter::CompositionMode_DestinationOut);
        crayon.oval(opening, 102, 30, Qt::black);
        crayon.painter().setCompositionMode(QPainter::CompositionMode_SourceOver);
    }
    if (hole >= 0)
        drawHoleSign(crayon, hole);
}

// The others are drawn in a box of 100 x 100.

void drawGlow(Crayon &crayon)
{
    QRadialGradient light({50, 50}, 50);
    light.setStops({{0.6, QColor(255, 251, 190)}, {0.8, QColor(255, 244, 140, 210)}, {1, QColor(255, 244, 140, 0)}});
    crayon.dot({50, 50}, 50, light);
}

void drawHammer(Crayon &crayon)
{
    crayon.painter().translate(10, 10); // room to turn in
    crayon.painter().scale(0.8, 0.8);
    crayon.outline(1.8);
    crayon.box({30, 45, 66, 10}, 5, QColor(0xe9b872));
    crayon.box({72, 43.5, 26, 13}, 6, QColor(0x3f74dd));
    crayon.box({7, 26, 34, 48}, 7, QColor(0xe5484d));
    crayon.box({3, 17, 42, 14}, 6, QColor(Crayon::Gold));
    crayon.box({3, 69, 42, 14}, 6, QColor(Crayon::Gold));
    crayon.outline(0);
    crayon.star({25, 50.5}, 11, 5.2, 5, QColor(Crayon::Cream));
    crayon.outline(2.4, QColor(255, 255, 255, 150));
    crayon.line({11.5, 36}, {11.5, 52});
    crayon.line({10, 22}, {22, 22});
}

void drawBurst(Crayon &crayon)
{
    crayon.outline(1.5, 0xf2801e);
    crayon.star({50, 50}, 48, 31, 11, QColor(0xffd94d));
    crayon.outline(0);
    crayon.star({50, 50}, 35, 23, 11, QColor(0xfff7c9));
}

void drawStar(Crayon &crayon, QColor colour)
{
    crayon.outline(6, colour.darker(135));
    crayon.star({50, 50}, 46, 24, 5, colour);
    crayon.outline(0);
    crayon.oval({42, 42}, 6, 5, QColor(255, 255, 255, 180));
}

void drawArrow(Crayon &crayon, QColor colour)
{
    QPainterPath arrow;
    arrow.addPolygon(QPolygonF({{34, 8}, {66, 8}, {66, 46}, {88, 46}, {50, 92}, {12, 46}, {34, 46}}));
    arrow.closeSubpath();
    crayon.outline(8, Crayon::Cream);
    crayon.shape(arrow, colour);
}

}

void MoleProp::paint(QPainter *painter)
{
    const bool isMound = m_shape == Mound || m_shape == Rim;
    Crayon crayon(*painter, size(), isMound ? QSizeF(300, 180) : QSizeF(100, 100));
    const QColor colour = m_hole < 0 ? QColor(Crayon::Gold) : Crayon::noteColour(m_hole);
    painter->setTransform(QTransform().translate(50, 50).rotate(m_turn).translate(-50, -50), true);
    switch (m_shape) {
    case Mound:
    case Rim: return drawMound(crayon, m_hole, m_shape == Rim);
    case Glow: return drawGlow(crayon);
    case Hammer: return drawHammer(crayon);
    case Burst: return drawBurst(crayon);
    case Star: return drawStar(crayon, colour);
    case Arrow: return drawArrow(crayon, colour);
    }
}
