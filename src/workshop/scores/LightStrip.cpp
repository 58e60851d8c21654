#include "workshop/scores/LightStrip.h"

#include "workshop/scores/CLR.h"

#include <QPainter>

LightStrip::LightStrip(QQuickItem *parent) : PaintedItem(parent)
{
    connect(this, &LightStrip::lightsChanged, this, [this] { update(); });
}

void LightStrip::paint(QPainter *painter)
{
    const QByteArray colours = m_lights.mid(CLR::HeadBytes);
    const int count = int(colours.size()) / 3;
    if (count > 0) // one pixel for each light, stretched over the item
        painter->drawImage(boundingRect(),
                           QImage(reinterpret_cast<const uchar *>(colours.data()), count, 1, 3 * count, QImage::Format_RGB888));
}
