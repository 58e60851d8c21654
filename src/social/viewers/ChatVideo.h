#pragma once
#include "engine/SceneScript.h"
#include "media/video/VideoPlayer.h"
#include "messaging/Records.h"

/// The page "VideoShow", which plays the video of a chat message.
class ChatVideo : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString videoUrl MEMBER m_url)
    /// The video on this device, of a message that was sent from here.
    Q_PROPERTY(QString localPath MEMBER m_localPath)
    Q_PROPERTY(VideoPlayer *player READ player CONSTANT)
    /// "loading", "failed" or "ready"
    Q_PROPERTY(QString state READ state NOTIFY stateChanged)
public:
    static constexpr const char *PageName = "VideoShow";
    static constexpr double PatienceSeconds = 30;

    static void VideoOnclick(const im::Element &video);

    explicit ChatVideo(QObject *parent = nullptr);
    void Awake() override { load(); }
    void Update(double dt) override;
    void onDestroy() override { m_player.setFile({}); }

    Q_INVOKABLE void PauseOrPlay() { m_player.isRunning() ? m_player.pause() : m_player.play(); }
    /// After a failure.
    Q_INVOKABLE void Reload();
    Q_INVOKABLE static void ColseVideo();

    VideoPlayer *player() { return &m_player; }
    QString state() const;

signals:
    void stateChanged();

private:
    void load();

    VideoPlayer m_player{this};
    QString m_url, m_localPath;
    double m_loadingSeconds = 0;
};
