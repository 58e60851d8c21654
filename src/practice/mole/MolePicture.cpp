#include "practice/mole/MolePicture.h"

#include "practice/mole/Crayon.h"

// A mole is drawn in a box of 200 x 220 whose x counts from its middle; `side` is -1 or 1.
namespace {

constexpr QRgb Muzzle = 0xffe9cf, Pink = 0xf58a96, MouthRed = 0x8e2f35;

void drawBody(Crayon &crayon, QColor fur, QColor scarf)
{
    crayon.outline(4);
    for (const double side : {-1, 1}) {
        crayon.outline(4);
        crayon.dot({60 * side, 68}, 17, fur);
        crayon.outline(0);
        crayon.dot({61 * side, 67}, 9, QColor(0xf3b0a4));
    }
    QPainterPath body({-78, 230});
    body.cubicTo(-86, 130, -78, 44, 0, 44);
    body.cubicTo(78, 44, 86, 130, 78, 230);
    QRadialGradient shading({-22, 84}, 150);
    shading.setStops({{0, fur.lighter(122)}, {1, fur.darker(112)}});
    crayon.outline(4);
    crayon.shape(body, shading);
    crayon.outline(0);
    crayon.oval({0, 222}, 46, 44, QColor(Muzzle));

    QPainterPath band({-79, 154});
    band.quadTo(0, 184, 79, 154);
    band.lineTo(80, 168);
    band.quadTo(30, 186, 0, 204);
    band.quadTo(-30, 186, -80, 168);
    band.closeSubpath();
    crayon.outline(3.5);
    crayon.shape(band, scarf);
}

void drawPaws(Crayon &crayon, bool raised)
{
    for (const double side : {-1, 1}) {
        const QPointF paw = raised ? QPointF(79 * side, 140) : QPointF(56 * side, 188);
        const double tips = raised ? -1 : 1;
        crayon.outline(3.5);
        crayon.oval(paw, 18, 15, QColor(0xffcdb8));
        crayon.outline(2.5);
        for (const double finger : {-6, 6})
            crayon.line(paw + QPointF(finger, 5 * tips), paw + QPointF(finger, 13 * tips));
    }
}

void drawEye(Crayon &crayon, double side, MolePicture::Face face)
{
    const QPointF eye(30 * side, 100);
    crayon.outline(5, 0x2a1a14);
    if (face == MolePicture::Dizzy) {
        QPainterPath spiral(eye);
        for (double turn = 0; turn < 11; turn += 0.3)
            spiral.lineTo(eye + QPointF(side * std::cos(turn), std::sin(turn)) * 1.15 * turn);
        crayon.outline(3);
        crayon.dot(eye, 16, Qt::white);
        crayon.shape(spiral, Qt::NoBrush);
    } else if (face == MolePicture::Laughing || (face == MolePicture::Cheeky && side > 0)) {
        crayon.curve(eye + QPointF(-11, 4), eye + QPointF(0, -13), eye + QPointF(11, 4));
    } else if (face == MolePicture::Asleep) {
        crayon.curve(eye + QPointF(-11, 0), eye + QPointF(0, 12), eye + QPointF(11, 0));
    } else {
        crayon.outline(0);
        crayon.oval(eye, 11, 13, QColor(0x2a1a14));
        crayon.dot(eye + QPointF(-3.5, -5), 4.5, Qt::white);
        crayon.dot(eye + QPointF(4, 5), 2, Qt::white);
    }
}

void drawMouth(Crayon &crayon, MolePicture::Face face)
{
    crayon.outline(3);
    if (face == MolePicture::Dizzy || face == MolePicture::Asleep) {
        const double radius = face == MolePicture::Dizzy ? 10 : 5;
        return crayon.oval({0, 146}, radius, radius, QColor(MouthRed));
    }
    if (face == MolePicture::Cheeky) {
        QPainterPath tongue({-11, 141});
        tongue.cubicTo(-14, 176, 20, 176, 14, 140);
        crayon.shape(tongue, QColor(0xf76c82));
        crayon.line({2, 145}, {3, 155});
        return crayon.curve({-22, 135}, {0, 150}, {22, 133});
    }
    crayon.curve({-21, 135}, {0, face == MolePicture::Laughing ? 184.0 : 172.0}, {21, 135}, QColor(MouthRed));
    crayon.outline(2);
    crayon.box({-8, 135, 8, 11}, 2, Qt::white);
    crayon.box({0, 135, 8, 11}, 2, Qt::white);
}

void drawFace(Crayon &crayon, MolePicture::Face face)
{
    crayon.outline(0);
    crayon.oval({0, 135}, 38, 28, QColor(Muzzle));
    for (const double side : {-1, 1}) {
        crayon.outline(0);
        crayon.oval({53 * side, 122}, 13, 9, QColor(255, 140, 140, 190));
        crayon.outline(2);
        crayon.line({32 * side, 131}, {56 * side, 134});
        crayon.line({31 * side, 138}, {52 * side, 146});
        drawEye(crayon, side, face);
    }
    drawMouth(crayon, face);
    crayon.outline(3);
    crayon.oval({0, 119}, 14, 10.5, QColor(Pink));
    crayon.outline(0);
    crayon.oval({-4, 116}, 5, 2.6, QColor(255, 255, 255, 200));
}

void drawSprout(Crayon &crayon)
{
    crayon.outline(3.5, 0x2f6f35);
    crayon.curve({0, 48}, {-3, 36}, {2, 27});
    for (const double side : {-1, 1}) {
        QPainterPath leaf({2, 29});
        leaf.quadTo(6 * side, 2, 38 * side, 10);
        leaf.quadTo(32 * side, 38, 2, 29);
        crayon.shape(leaf, QColor(0x86d154));
    }
}

void drawHelmet(Crayon &crayon)
{
    QPainterPath dome({-58, 68});
    dome.cubicTo(-58, 6, 58, 6, 58, 68);
    crayon.outline(4);
    crayon.shape(dome, QColor(Crayon::Gold));
    crayon.box({-68, 62, 136, 14}, 7, QColor(0xf2a91e));
    crayon.dot({0, 43}, 16, QColor(0xe06a2b));
    crayon.outline(0);
    crayon.dot({0, 43}, 10, QColor(0xfffbd9));
}

void drawBow(Crayon &crayon)
{
    const QPointF knot(26, 44);
    crayon.outline(3.5);
    for (const double side : {-1, 1}) {
        QPainterPath loop(knot);
        loop.cubicTo(knot + QPointF(50 * side + 14, -46 + 16 * side), knot + QPointF(50 * side - 14, 46 + 16 * side), knot);
        crayon.shape(loop, QColor(0xff7aa2));
    }
    crayon.dot(knot, 9, QColor(0xffb3c9));
}

void drawStrawHat(Crayon &crayon)
{
    const QColor straw(0xf6dc94);
    crayon.outline(4);
    crayon.oval({0, 60}, 80, 17, straw);
    QPainterPath crown({-43, 57});
    crown.cubicTo(-44, 2, 44, 2, 43, 57);
    crown.quadTo(0, 70, -43, 57);
    crayon.shape(crown, straw);
    crayon.outline(10, 0xd9542b);
    crayon.curve({-36, 50}, {0, 61}, {36, 50});
}

}

void MolePicture::paint(QPainter *painter)
{
    const struct {
        QRgb fur;
        void (*drawHeadgear)(Crayon &);
    } kinds[] = {{0xb97a4b, drawSprout}, {0x9a8a94, drawHelmet}, {0xdba36b, drawBow}, {0xa06a55, drawStrawHat}};
    const auto &kind = kinds[unsigned(m_kind) % std::size(kinds)];

    Crayon crayon(*painter, size(), {200, 220});
    painter->translate(100, 0);
    drawBody(crayon, kind.fur, Crayon::noteColour(m_hole));
    drawFace(crayon, m_face);
    drawPaws(crayon, m_face == Cheeky || m_face == Dizzy);
    kind.drawHeadgear(crayon);
}
