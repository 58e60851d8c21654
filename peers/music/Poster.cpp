#include "Piece.h"

#include <QtCore/QBuffer>
#include <QtGui/QImage>
#include <QtGui/QPainter>
#include <QtGui/QPainterPath>
#include <algorithm>
#include <stdexcept>

namespace music {
namespace {

/// Shapes on a field from -100 to 100, y down. a s w k choose the colour: accent, pale accent, white, ink. Then
/// o x y r: disc; e x y rx ry: ellipse; p x y ...: polygon; l width x y ...: line; b width x y cx cy x y: curve;
/// g width x y r from span: arc in degrees. *n before a shape draws it n times around the middle.
struct Picture {
    const char *name, *accent, *shapes;
};

constexpr Picture pictures[] = {
    {"star", "#c98a2b", "s o 0 0 96 a *5 p 0 -84 20 -27 0 0 -20 -27 w o 62 -70 5 o -74 -44 4 o 78 30 4 o -60 62 5"},
    {"tiger", "#d07a2c",
     "a o -56 -58 27 o 56 -58 27 w o -56 -58 13 o 56 -58 13 a o 0 0 86 w e -20 34 30 24 e 20 34 30 24 k o -32 -10 9 o 32 -10 9 "
     "e 0 18 13 8 l 8 0 -78 0 -46 l 7 -24 -74 -20 -50 l 7 24 -74 20 -50 l 7 -82 -4 -60 0 l 7 82 -4 60 0 l 7 -78 22 -58 20 l 7 78 "
     "22 58 20 b 4 -20 36 -8 48 0 34 b 4 20 36 8 48 0 34"},
    {"sheep", "#b5483a",
     "k l 11 -30 50 -30 88 l 11 30 50 30 88 w *9 o 0 -50 28 o 0 0 56 k e 0 -6 28 36 e -38 -22 15 8 e 38 -22 15 8 w *7 o 0 -54 6 "
     "o 0 -40 20 o -10 -8 5 o 10 -8 5 a l 9 -18 32 18 32 o 0 42 10"},
    {"bridge", "#2f5d7c",
     "s o 52 -52 26 a p -58 46 -58 -52 -44 -78 -30 -52 -30 46 p 30 46 30 -52 44 -78 58 -52 58 46 k l 8 -100 22 100 22 l 5 -30 "
     "-30 30 -30 "
     "b 4 -100 20 -76 6 -58 -44 b 4 100 20 76 6 58 -44 w l 5 -44 -40 -44 -16 l 5 44 -40 44 -16 a b 4 -96 60 -72 48 -48 60 b 4 "
     "-48 60 -24 72 0 60 b 4 0 60 24 48 48 60 b 4 48 60 72 72 96 60"},
    {"lantern", "#c23a2b",
     "k l 4 0 -100 0 -66 a e 0 -6 82 58 s g 3 0 -6 58 90 180 e 0 -6 50 57 a e 0 -6 46 57 s e 0 -6 17 57 a e 0 -6 13 57 k p -34 "
     "-70 34 -70 34 -56 -34 -56 p -34 44 34 44 34 58 -34 58 a l 4 -14 58 -14 92 l 4 0 58 0 100 l 4 14 58 14 92"},
    {"boat", "#3a7d86",
     "s o 50 -48 28 k l 5 -4 30 -4 -92 w p 4 -86 74 14 4 14 a p -12 -70 -62 14 -12 14 k p -86 26 86 26 56 62 -60 62 a b 5 -100 "
     "78 -75 64 -50 78 b 5 -50 78 -25 92 0 78 b 5 0 78 25 64 50 78 b 5 50 78 75 92 100 78"},
    {"cabbage", "#5d8f54",
     "a e -44 -14 38 62 e 44 -14 38 62 s e -26 -22 32 66 e 26 -22 32 66 a e 0 -24 32 66 w p -34 84 -20 10 0 -60 20 10 34 84 e 0 "
     "82 34 14 s b 3 0 74 -2 20 0 -40 b 3 -14 74 -12 40 -20 8 b 3 14 74 12 40 20 8"},
    {"cake", "#c9647a",
     "a p -82 12 82 12 82 80 -82 80 w e -62 16 21 16 e -21 16 21 20 e 21 16 21 16 e 62 16 21 20 p -82 0 82 0 82 16 -82 16 s l 6 "
     "-80 54 80 54 k l 3 -96 82 96 82 a l 9 -40 0 -40 -36 l 9 0 0 0 -46 l 9 40 0 40 -36 s e -40 -54 7 13 e 0 -64 7 13 e 40 -54 7 "
     "13"},
    {"jasmine", "#4e8a6b",
     "a b 5 10 20 30 60 -10 100 e 50 62 34 13 e -42 76 32 12 w *6 e 0 -50 22 44 s *6 l 2 0 -20 0 -66 *6 o 0 -17 7 a o 0 0 10 w e "
     "78 -72 10 18 a l 4 78 -54 62 -10"},
    {"mountain", "#4a6d8c",
     "s o 34 -46 34 w o 22 -52 30 a p -100 70 -34 -58 20 40 36 70 s p -34 -58 -56 -16 -40 -24 -32 -10 -22 -24 -12 -18 k p -30 70 "
     "44 -20 100 70 s p 44 -20 28 0 40 -4 48 6 58 -2 a l 5 -100 82 100 82"},
    {"sunset", "#c8653a",
     "s o 0 0 84 a o 0 0 58 w l 5 -90 14 90 14 l 6 -90 28 90 28 l 8 -90 44 90 44 k b 4 -66 -52 -56 -66 -48 -54 b 4 -48 -54 -38 "
     "-66 -30 -52 b 4 22 -70 30 -82 38 -72 b 4 38 -72 46 -82 54 -70 l 4 -96 62 96 62"},
    {"rings", "#b7862f", "a g 15 -34 0 52 0 360 k g 15 34 0 52 0 360 a g 15 -34 0 52 20 60 s *8 l 4 0 -86 0 -97"},
    {"bell", "#c0392b",
     "k o 0 66 16 a p -46 -20 46 -20 70 52 -70 52 e 0 -22 46 42 w e -20 -18 7 26 k l 12 -76 54 76 54 a p 0 -66 -52 -96 -48 -50 p "
     "0 -66 52 -96 48 -50 k o 0 -66 11"},
    {"banjo", "#b8702e",
     "k l 13 -10 10 66 -74 l 22 62 -70 80 -90 a o -28 28 60 w o -28 28 47 k l 2 -48 44 74 -84 l 2 -42 50 80 -78 l 2 -54 38 68 "
     "-90 l 6 -58 44 -44 60"},
    {"light", "#b98b3a",
     "s *12 p -7 -98 7 -98 0 -40 a *12 l 3 0 -64 0 -50 w o 0 0 42 a g 5 0 0 42 0 360 p -11 -2 11 -2 0 -30 o 0 2 13 w o 0 5 6"},
    {"cherry", "#d1708a",
     "k b 6 -100 70 -50 30 0 12 b 4 0 12 50 4 96 -40 s *5 p 0 -6 34 -50 22 -82 0 -70 -22 -82 -34 -50 a *5 l 2 0 -14 0 -46 *5 o 0 "
     "-50 5 o 0 0 12 s o 78 -48 13 o 92 -34 13 o -78 50 12 a o 84 -40 5"},
    {"hills", "#5a7f8f",
     "s o 52 -60 22 p -100 72 -66 -20 -36 10 2 -46 60 30 74 16 100 72 a p -100 72 -44 8 10 40 52 14 100 72 w b 9 -24 68 44 60 2 "
     "46 b 6 2 46 -28 36 -38 20 k l 5 -100 74 100 74"},
    {"wheel", "#9a5a34", "k g 12 0 0 78 0 360 a *8 l 9 0 -18 0 -70 k o 0 0 19 s o 0 0 8 *16 o 0 -78 3"},
    {"lute", "#4f7f5c",
     "k l 15 0 -20 0 -84 l 13 0 -84 34 -98 a e 0 34 54 58 p -36 -10 0 -50 36 -10 s o 0 22 17 k l 2 -6 -84 -6 76 l 2 0 -84 0 76 l "
     "2 6 -84 6 76 l 7 -20 74 20 74"},
    {"sun", "#cf7a2a", "s *12 p -12 -62 12 -62 0 -98 a o 0 0 54 w g 6 0 0 36 100 70"},
    {"snow", "#4b7ca6", "s o 0 0 96 a *6 l 7 0 0 0 -80 *6 l 5 -18 -68 0 -50 18 -68 *6 l 5 -14 -44 0 -30 14 -44 w o 0 0 8"},
    {"house", "#a8563c",
     "s o 60 -60 22 w p -60 0 60 0 60 76 -60 76 a p -80 6 0 -64 80 6 k p -14 76 -14 34 14 34 14 76 p 34 -62 50 -62 50 -18 34 -32 "
     "a p 28 26 48 26 48 46 28 46 p -48 26 -28 26 -28 46 -48 46 b 4 42 -68 30 -84 46 -96 k l 4 -96 78 96 78"},
    {"moon", "#46598c",
     "a o 0 0 90 w o -12 4 58 a o 12 -8 52 w p 40 -44 45 -30 59 -30 48 -21 52 -7 40 -15 28 -7 32 -21 21 -30 35 -30 o 22 16 4 o "
     "64 20 3 o -20 -70 3"},
    {"fan", "#a04a5c",
     "s p 0 76 -96 -14 -74 -48 -40 -68 0 -76 40 -68 74 -48 96 -14 a p 0 76 -44 6 -30 -8 0 -16 30 -8 44 6 k l 4 0 76 -96 -14 l 3 "
     "0 76 -74 -48 l 3 0 76 -40 -68 l 3 0 76 0 -76 l 3 0 76 40 -68 l 3 0 76 74 -48 l 4 0 76 96 -14 a o 0 76 9"},
    {"rose", "#b83a4b",
     "k b 6 0 20 16 60 -6 100 s e 36 70 30 11 e -34 58 28 10 a *5 e 0 -34 34 30 o 0 0 46 w g 4 0 0 36 20 200 g 4 0 0 25 200 210 "
     "g 4 0 0 14 40 230"},
    {"crown", "#b5862c",
     "s p -100 84 -50 10 -20 44 10 -10 50 48 74 20 100 84 a p -60 16 -72 -58 -34 -22 0 -76 34 -22 72 -58 60 16 k l 9 -58 24 58 "
     "24 a o -72 -62 8 o 0 -80 9 o 72 -62 8 w o 0 0 8 o -32 2 6 o 32 2 6"},
    {"pixels", "#3f8f7a",
     "k p -80 60 80 60 80 80 -80 80 a p -60 0 -20 0 -20 60 -60 60 p -60 -20 -50 -20 -50 0 -60 0 p -30 -20 -20 -20 -20 0 -30 0 p "
     "20 -20 60 -20 60 60 20 60 p 30 -40 50 -40 50 -20 30 -20 w p -50 20 -30 20 -30 40 -50 40 p 30 0 50 0 50 20 30 20 "
     "s p -80 -80 -60 -80 -60 -60 -80 -60 p 0 -70 40 -70 40 -60 0 -60 p 10 -80 30 -80 30 -70 10 -70 p -20 40 20 40 20 60 -20 60"},
    {"rings3", "#6a5a95", "s g 10 0 0 88 0 360 a g 10 0 0 62 0 300 k g 10 0 0 36 40 300 a o 0 0 12 k o 88 0 12 a o 31 -54 12"},
    {"arches", "#7a5a3c",
     "a g 9 0 64 90 0 180 s g 9 0 64 70 0 180 a g 9 0 64 50 0 180 k g 9 0 64 30 0 180 l 6 -100 66 100 66 a o 0 56 9"},
    {"drum", "#b8452f",
     "a p -68 -20 68 -20 68 56 -68 56 e 0 56 68 22 w e 0 -20 68 24 k l 4 -68 -14 -40 70 -12 4 16 76 42 2 68 52 l 8 -64 -92 -10 "
     "-26 l 8 70 -88 20 -24 s o -10 -26 9 o 20 -24 9"},
    {"fingers", "#4c7a8a",
     "w p -96 -50 96 -50 96 80 -96 80 k l 3 -58 -50 -58 80 l 3 -20 -50 -20 80 l 3 20 -50 20 80 l 3 58 -50 58 80 p -70 -50 -46 "
     "-50 -46 24 -70 24 p -32 -50 -8 -50 -8 24 -32 24 p 46 -50 70 -50 70 24 46 24 a o -77 54 12 o -39 54 12 o 0 54 12 o 39 54 12 "
     "o 77 54 12"},
    {"steps", "#7a6a3a",
     "s p -96 80 -96 52 -58 52 -58 24 -20 24 -20 -4 20 -4 20 -32 58 -32 58 -60 96 -60 96 80 a o -77 36 12 o -39 8 12 o 0 -20 12 "
     "o 39 -48 12 o 77 -76 12 k l 4 -96 82 96 82"},
    {"waves", "#3f7f9a",
     "s o 0 -30 44 a b 9 -100 10 -66 -24 -33 10 b 9 -33 10 0 44 33 10 b 9 33 10 66 -24 100 10 k b 7 -100 42 -66 8 -33 42 b 7 -33 "
     "42 0 76 33 42 b 7 33 42 66 8 100 42 s b 6 -100 72 -66 38 -33 72 b 6 -33 72 0 106 33 72 b 6 33 72 66 38 100 72"},
    {"drops", "#3c8a94",
     "a p -60 -70 -76 -34 -44 -34 o -60 -30 17 p 0 -92 -20 -46 20 -46 o 0 -40 21 p 60 -70 44 -34 76 -34 o 60 -30 17 s e 0 50 92 "
     "24 w e 0 50 64 16 a e 0 50 30 7"},
    {"village", "#56786b",
     "s o 56 -58 24 a p -100 40 -100 30 -66 22 -12 -24 12 -24 66 22 100 30 100 40 w p -30 40 -28 24 -18 12 0 7 18 12 28 24 30 40 "
     "k p -32 -50 0 -72 32 -50 l 5 -18 -48 -18 -26 l 5 18 -48 18 -26 s p -30 50 -28 64 -18 74 0 79 18 74 28 64 30 50 k l 5 -100 "
     "44 100 44 a b 5 -88 64 -68 76 -48 64 l 5 46 70 84 70"},
    {"gong", "#b9812c",
     "k l 9 -78 -90 78 -90 l 4 -46 -90 -36 -46 l 4 46 -90 36 -46 a o 0 6 70 s g 4 0 6 56 0 360 o 0 6 24 k l 7 94 86 46 26 o 46 "
     "26 14"},
    {"bamboo", "#4f8a5b",
     "a l 14 -36 96 -28 -96 l 10 20 96 14 -92 w l 4 -44 50 -26 50 l 4 -42 0 -24 0 l 4 -38 -50 -22 -50 l 4 12 56 26 56 l 4 10 10 "
     "24 10 l 4 8 -38 22 -38 "
     "k p 16 -38 58 -66 92 -56 54 -46 p 18 10 60 -4 90 14 56 22 p -32 0 -70 -20 -98 -6 -64 4 s p 16 -38 62 -34 86 -14 48 -22 p "
     "-28 -50 -64 -80 -92 -72 -58 -56 p -34 50 -70 44 -94 62 -62 64"},
    {"bee", "#d29a2a",
     "s e -18 -44 24 38 e 26 -44 24 38 a e 0 16 74 44 k l 13 -22 -22 -22 54 l 13 10 -24 10 56 l 11 40 -16 40 48 o -54 6 7 b 4 "
     "-56 -20 -66 -48 -84 -46 b 4 -46 -24 -48 -56 -66 -66 b 3 84 18 96 20 100 14"},
    {"barn", "#b0402f",
     "s o -66 -60 20 a p -62 80 -62 -8 -44 -48 0 -74 44 -48 62 -8 62 80 w p -24 80 -24 18 24 18 24 80 o 0 -26 12 a l 5 -24 80 24 "
     "18 l 5 24 80 -24 18 k l 7 -70 -4 -48 -52 0 -80 48 -52 70 -4 l 4 -96 82 96 82"},
    {"bird", "#4d7f9c",
     "k l 7 -96 66 96 58 a e 6 6 50 36 o -40 -28 27 p 46 10 98 48 84 62 30 34 s e 14 8 32 20 w o -48 -34 6 k o -49 -34 3 p -64 "
     "-30 -92 -20 -64 -16 l 4 -4 40 -8 62 l 4 12 40 12 62"},
};

void drawShapes(QPainter &p, const Picture &picture, const QColor &ink)
{
    const QColor accent(picture.accent);
    const QColor pale((accent.red() + 490) / 3, (accent.green() + 480) / 3, (accent.blue() + 450) / 3); // two parts of paper
    const QStringList words = QString(picture.shapes).split(' ', Qt::SkipEmptyParts);
    QColor color;
    int times = 1;
    for (int i = 0; i < words.size();) {
        const QChar shape = words[i][0];
        if (shape == '*') {
            times = words[i++].mid(1).toInt();
            continue;
        }
        std::vector<double> n;
        bool isNumber = true;
        for (++i; i < words.size(); ++i) {
            const double number = words[i].toDouble(&isNumber);
            if (!isNumber)
                break;
            n.push_back(number);
        }
        if (n.empty()) {
            color = shape == 'a' ? accent : shape == 'k' ? ink : shape == 'w' ? QColor("#fffaf0") : pale;
            continue;
        }
        const bool stroke = shape == 'l' || shape == 'b' || shape == 'g';
        QPolygonF points;
        for (size_t k = stroke; k + 1 < n.size(); k += 2)
            points << QPointF(n[k], n[k + 1]);
        QPainterPath path;
        if (shape == 'o')
            path.addEllipse(points[0], n[2], n[2]);
        else if (shape == 'e')
            path.addEllipse(points[0], n[2], n[3]);
        else if (shape == 'g') {
            const QRectF around(n[1] - n[3], n[2] - n[3], 2 * n[3], 2 * n[3]);
            path.arcMoveTo(around, n[4]);
            path.arcTo(around, n[4], n[5]);
        } else if (shape == 'b') {
            path.moveTo(points[0]);
            path.quadTo(points[1], points[2]);
        } else
            path.addPolygon(points);
        p.save();
        p.setPen(stroke ? QPen(color, n[0], Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin) : QPen(Qt::NoPen));
        p.setBrush(stroke ? QBrush(Qt::NoBrush) : QBrush(color));
        for (int k = 0; k < times; ++k, p.rotate(360.0 / times))
            p.drawPath(path);
        p.restore();
        times = 1;
    }
}

/// The beginning of the melody on a staff.
void drawMelody(QPainter &p, const Piece &piece, const QColor &ink, const QColor &accent)
{
    constexpr int Notes = 9, Left = 76, Right = 436, Middle = 418, Step = 6;
    p.setPen(QPen(QColor("#b9ab94"), 1.6));
    for (int line = -2; line <= 2; ++line)
        p.drawLine(Left - 28, Middle + 2 * Step * line, Right + 28, Middle + 2 * Step * line);
    std::vector<int> heights;
    for (const Bar &bar : piece.bars)
        for (const Event &event : bar.hands[0][0])
            if (!event.pitches.empty() && heights.size() < Notes)
                heights.push_back(event.pitches.back().height() - 34);
    while (*std::ranges::max_element(heights) > 6)
        for (int &height : heights)
            height -= 7;
    const auto top = std::ranges::max_element(heights);
    for (size_t i = 0; i < heights.size(); ++i) {
        const QPointF head(Left + double(Right - Left) * i / (Notes - 1), Middle - Step * heights[i]);
        const QColor color = heights.begin() + i == top ? accent : ink;
        const int up = heights[i] < 0 ? 1 : -1;
        p.setPen(QPen(color, 2.4));
        p.drawLine(head + QPointF(6.6 * up, 0), head + QPointF(6.6 * up, -40 * up));
        p.save();
        p.translate(head);
        p.rotate(-20);
        p.setPen(Qt::NoPen);
        p.setBrush(color);
        p.drawEllipse(QPointF(), 8, 5.6);
        p.restore();
    }
}

}

void drawMotif(QPainter &painter, const QString &name, const QColor &accent, const QColor &ink)
{
    const auto picture = std::ranges::find_if(pictures, [&](const Picture &known) { return name == known.name; });
    if (picture == std::end(pictures))
        throw std::invalid_argument("no picture " + name.toStdString());
    drawShapes(painter, {picture->name, qPrintable(accent.name()), picture->shapes}, ink);
}

QByteArray poster(const Piece &piece)
{
    const auto picture = std::ranges::find(pictures, piece.picture, &Picture::name);
    if (picture == std::end(pictures))
        throw std::invalid_argument("no picture " + piece.picture.toStdString());
    const QColor ink("#3b342c");
    QImage image(512, 512, QImage::Format_RGB32);
    QPainter p(&image);
    p.setRenderHint(QPainter::Antialiasing);
    QLinearGradient paper(0, 0, 0, 512);
    paper.setColorAt(0, QColor("#f6efe1"));
    paper.setColorAt(1, QColor("#e9dec8"));
    p.fillRect(image.rect(), paper);
    p.save();
    p.translate(256, 186);
    p.scale(1.45, 1.45);
    drawShapes(p, *picture, ink);
    p.restore();
    drawMelody(p, piece, ink, QColor(picture->accent));
    p.end();
    QByteArray jpeg;
    QBuffer buffer(&jpeg);
    image.save(&buffer, "JPEG", 88);
    return jpeg;
}

}
