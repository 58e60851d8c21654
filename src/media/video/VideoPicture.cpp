#include "media/video/VideoPicture.h"

#include "engine/Design.h"

#include <QGuiApplication>
#include <QQuickWindow>
#include <QSGImageNode>

VideoPicture::VideoPicture(QQuickItem *parent) : QQuickItem(parent)
{
    setFlag(ItemHasContents);
    for (auto signal : {&QQuickItem::widthChanged, &QQuickItem::heightChanged, &QQuickItem::visibleChanged})
        connect(this, signal, this, &VideoPicture::tellPlayer);
    connect(&Design::get(), &Design::zoomChanged, this, &VideoPicture::tellPlayer);
    connect(qGuiApp, &QGuiApplication::applicationStateChanged, this, &VideoPicture::tellPlayer);
}

void VideoPicture::setPlayer(VideoPlayer *player)
{
    if (m_player == player)
        return;
    if (m_player)
        m_player->disconnect(this);
    m_player = player;
    if (player)
        connect(player, &VideoPlayer::frameChanged, this, &QQuickItem::update);
    tellPlayer();
    emit playerChanged();
}

// Frames come in the pixels of the display, so that the main thread has nothing to scale.
void VideoPicture::tellPlayer()
{
    const auto state = QGuiApplication::applicationState();
    const bool inBackground = state == Qt::ApplicationSuspended || state == Qt::ApplicationHidden;
    if (m_player)
        m_player->setView((size() * Design::get().zoom()).toSize(), isVisible() && !inBackground);
    update();
}

QSGNode *VideoPicture::updatePaintNode(QSGNode *node, UpdatePaintNodeData *)
{
    const QImage frame = m_player ? m_player->frame() : QImage();
    if (frame.isNull()) {
        delete node;
        return nullptr;
    }
    auto *picture = node ? static_cast<QSGImageNode *>(node) : window()->createImageNode();
    picture->setOwnsTexture(true);
    picture->setFiltering(QSGTexture::Linear);
    picture->setTexture(window()->createTextureFromImage(frame));
    picture->setSourceRect(frame.rect());
    const QSizeF fitted = QSizeF(frame.size()).scaled(size(), Qt::KeepAspectRatio);
    picture->setRect({QPointF(qRound((width() - fitted.width()) / 2), qRound((height() - fitted.height()) / 2)), fitted});
    return picture;
}
