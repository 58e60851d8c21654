#include "live/views/videoOneManger.h"

#include "base/Debugger.h"
#include "live/views/VideoService.h"

#include <QQuickWindow>
#include <QSGImageNode>

videoOneManger::videoOneManger(QQuickItem *parent) : QQuickItem(parent), m_frame(VideoService::get().frame({}))
{
    setFlag(ItemHasContents);
    for (auto signal : {&QQuickItem::widthChanged, &QQuickItem::heightChanged})
        connect(this, signal, this, &QQuickItem::update);
    connect(&VideoService::get(), &rtc::Cloud::frameChanged, this, [this](const QString &userId) {
        if (userId == m_userId)
            takeFrame();
    });
}

void videoOneManger::SetForUser(const QString &userID)
{
    setUserID(userID);
    setUpdataVideoFrame(true);
}

void videoOneManger::ReStar()
{
    setUpdataVideoFrame(false);
    setUserID({});
    Debugger::needLog("画布已经复原");
}

void videoOneManger::setUserID(const QString &userId)
{
    if (std::exchange(m_userId, userId) == userId)
        return;
    takeFrame();
    emit userChanged();
}

void videoOneManger::setUpdataVideoFrame(bool active)
{
    if (std::exchange(m_active, active) == active)
        return;
    takeFrame();
    emit activeChanged();
}

void videoOneManger::setFills(bool fills)
{
    if (std::exchange(m_fills, fills) == fills)
        return;
    update();
    emit fillChanged();
}

void videoOneManger::takeFrame()
{
    const bool hadPicture = hasPicture();
    m_frame = m_active ? VideoService::get().frame(m_userId) : QImage();
    update();
    if (hadPicture != hasPicture())
        emit hasPictureChanged();
}

QSGNode *videoOneManger::updatePaintNode(QSGNode *node, UpdatePaintNodeData *)
{
    if (m_frame.isNull() || size().isEmpty()) {
        delete node;
        return nullptr;
    }
    const auto centred = [](QSizeF inner, QSizeF outer) {
        inner.scale(outer, Qt::KeepAspectRatio);
        return QRectF(QPointF(outer.width() - inner.width(), outer.height() - inner.height()) / 2, inner);
    };
    auto *picture = node ? static_cast<QSGImageNode *>(node) : window()->createImageNode();
    picture->setOwnsTexture(true);
    picture->setFiltering(QSGTexture::Linear);
    picture->setTexture(window()->createTextureFromImage(m_frame));
    picture->setSourceRect(m_fills ? centred(size(), m_frame.size()) : QRectF(m_frame.rect()));
    picture->setRect(m_fills ? boundingRect() : centred(m_frame.size(), size()));
    return picture;
}
