#include "practice/mole/MoleTune.h"

#include "practice/mole/Crayon.h"

void MoleTune::paint(QPainter *painter)
{
    QList<int> holes;
    for (const QVariant &hole : m_holes.mid(0, 12))
        holes += hole.toInt();
    if (holes.isEmpty())
        return;
    const auto [lowest, highest] = std::ranges::minmax(holes);
    const double pitch = width() / double(holes.size()), radius = std::min(0.42 * pitch, height() / 6);
    const double step = (height() - 2 * radius - 2) / std::max(highest - lowest, 4);
    QPolygonF beads;
    for (const int hole : holes)
        beads += QPointF((double(beads.size()) + 0.5) * pitch, height() / 2 - (hole - (lowest + highest) / 2.0) * step);

    Crayon crayon(*painter, size(), size());
    crayon.outline(radius / 3, 0xdccfb8);
    painter->drawPolyline(beads);
    crayon.outline(0);
    for (int i = 0; i < holes.size(); ++i)
        crayon.dot(beads[i], radius, Crayon::noteColour(holes[i]));
}
