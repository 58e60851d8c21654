#include "works/publish/CoverPreview.h"

#include "imaging/PictureReader.h"

#include <QPainter>

void CoverPreview::setPicture(const QVariant &picture)
{
    m_picture = picture.value<QImage>();
    update();
    emit pictureChanged();
}

void CoverPreview::paint(QPainter *painter)
{
    if (m_picture.isNull())
        return;
    const QImage fitted = scaledPicture(m_picture, m_picture.size().scaled(size().toSize(), Qt::KeepAspectRatio));
    painter->translate(int(width() - fitted.width()) / 2, int(height() - fitted.height()) / 2);
    painter->setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    painter->setPen(Qt::NoPen);
    painter->setBrush(fitted);
    painter->drawRoundedRect(fitted.rect(), m_radius, m_radius);
}
