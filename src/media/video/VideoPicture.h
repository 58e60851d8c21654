#pragma once
#include "media/video/VideoPlayer.h"

#include <QPointer>
#include <QQuickItem>

/// The bare frames of a VideoPlayer, as large as fit into the item. VideoView adds a ground and the other states.
class VideoPicture : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(VideoPlayer *player READ player WRITE setPlayer NOTIFY playerChanged)
public:
    explicit VideoPicture(QQuickItem *parent = nullptr);
    VideoPlayer *player() const { return m_player; }
    void setPlayer(VideoPlayer *player);

signals:
    void playerChanged();

protected:
    QSGNode *updatePaintNode(QSGNode *node, UpdatePaintNodeData *) override;

private:
    void tellPlayer();
    QPointer<VideoPlayer> m_player;
};
