#include "account/FlowingStaff.h"

#include <QPainter>
#include <QPainterPath>

#include <cmath>

namespace {
struct StaffNote {
    qreal x;   // 0 to 1 over the width
    int place; // half spaces above the middle line
    int beam;  // notes under one beam share a number; 0: alone
};
constexpr StaffNote Melody[] = {{0.13, -4, 0}, {0.25, -1, 1}, {0.33, 0, 1},  {0.45, 2, 0},
                                {0.57, 1, 2},  {0.65, 3, 2},  {0.77, -2, 0}, {0.885, 0, 0}};
constexpr qreal StemLength = 3.3; // spaces
}

FlowingStaff::FlowingStaff(QQuickItem *parent) : PaintedItem(parent)
{
    setAntialiasing(true);
    connect(this, &FlowingStaff::changed, this, [this] { update(); });
}

// A place on the staff, in half spaces above its middle line: the staff swings, and is narrow at its ends.
QPointF FlowingStaff::at(qreal x, qreal place) const
{
    const qreal wave = std::sin(2 * M_PI * (x * 0.95 + 0.06)) * 1.35;
    const qreal wide = 0.35 + 0.65 * std::sin(M_PI * std::clamp(x, 0.0, 1.0));
    return {x * width(), height() / 2 + (wave - place / 2 * std::max(wide, 0.35)) * m_space};
}

void FlowingStaff::paint(QPainter *painter)
{
    painter->setRenderHint(QPainter::Antialiasing);
    for (int i = -4; i <= 4; i += 2) {
        QPainterPath string(at(0, i));
        for (int step = 1; step <= 80; ++step)
            string.lineTo(at(step / 80.0, i));
        painter->strokePath(string, QPen(m_line, m_space * 0.055));
    }
    const int last = int(std::size(Melody)) - 1;
    QPointF beamStart;
    for (int i = 0; i <= last; ++i) {
        const auto &note = Melody[i];
        const qreal shown = std::clamp(m_written * (last + 1.5) - i, 0.0, 1.0);
        if (shown <= 0)
            break;
        const QColor colour = i == last ? m_accent : m_ink;
        const bool up = note.beam || note.place < 1;
        const QPointF head = at(note.x, note.place);
        painter->setOpacity(shown);
        painter->save();
        painter->translate(head);
        painter->rotate(-22);
        painter->setPen(Qt::NoPen);
        painter->setBrush(colour);
        painter->drawEllipse(QPointF(), m_space * 0.62, m_space * 0.43);
        painter->restore();

        const qreal side = (up ? 0.54 : -0.54) * m_space;
        const QPointF foot = head + QPointF(side, up ? -0.15 * m_space : 0.15 * m_space);
        const QPointF tip = head + QPointF(side, (up ? -1 : 1) * StemLength * m_space);
        painter->setPen(QPen(colour, m_space * 0.1, Qt::SolidLine, Qt::FlatCap));
        painter->drawLine(foot, note.beam ? tip + QPointF(0, 0.2 * m_space) : tip); // the beam covers the end
        if (note.beam && i > 0 && Melody[i - 1].beam == note.beam) {
            const QPointF thick(0, m_space * 0.45), over(m_space * 0.05, 0);
            painter->setPen(Qt::NoPen);
            painter->setBrush(colour);
            painter->drawPolygon(QPolygonF{{beamStart - over, tip + over, tip + over + thick, beamStart - over + thick}});
        }
        beamStart = tip;
    }
}
