#pragma once
#include "media/video/FramePicture.h"
#include "media/video/VideoPlayer.h"

#include <QPointer>

/// The bare frames of a VideoPlayer. VideoView adds a ground and the other states.
class VideoPicture : public FramePicture {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(VideoPlayer *player READ player WRITE setPlayer NOTIFY playerChanged)
public:
    using FramePicture::FramePicture;
    VideoPlayer *player() const { return m_player; }
    void setPlayer(VideoPlayer *player);

signals:
    void playerChanged();

protected:
    QImage frame() const override { return m_player ? m_player->frame() : QImage(); }
    void setView(QSize pixels, bool shown) override;

private:
    QPointer<VideoPlayer> m_player;
};
