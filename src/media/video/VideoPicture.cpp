#include "media/video/VideoPicture.h"

void VideoPicture::setPlayer(VideoPlayer *player)
{
    if (m_player == player)
        return;
    if (m_player)
        m_player->disconnect(this);
    m_player = player;
    if (player)
        connect(player, &VideoPlayer::frameChanged, this, &QQuickItem::update);
    tellView();
    emit playerChanged();
}

void VideoPicture::setView(QSize pixels, bool shown)
{
    if (m_player)
        m_player->setView(pixels, shown);
}
