#pragma once
#include "engine/SceneScript.h"
#include "media/video/VideoPlayer.h"

/// The page that plays the open song's demo video. One that isn't on the device is streamed, and kept for the next time.
class SingViio : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString musicname MEMBER m_musicname CONSTANT)
    Q_PROPERTY(VideoPlayer *player READ player CONSTANT)
public:
    static constexpr const char *PageName = "Singvdieo";

    SingViio();
    VideoPlayer *player() { return &m_player; }

    void Awake() override;
    void onDestroy() override { m_player.pause(); }

private:
    void DownLoads();
    void endInLastSecond();

    QString m_musicname;
    VideoPlayer m_player;
};
