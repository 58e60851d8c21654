#pragma once
#include "engine/SceneScript.h"
#include "media/video/VideoPlayer.h"

/// The test page "VedioClips": a video that a tap covers with buttons.
class VedioClips : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(VideoPlayer *player READ player CONSTANT)
    Q_PROPERTY(Cover cover MEMBER m_cover NOTIFY coverChanged)
public:
    enum Cover { None, PlayButton, Dianji }; ///< the last has buttons for pause, faster and slower
    Q_ENUM(Cover)

    void Awake() override { m_player.setFile("qrc:/lesson/posture.mp4"); }

    Q_INVOKABLE void playClick();
    Q_INVOKABLE void pauseClick();
    Q_INVOKABLE void qianClick() { changeSpeed(0.5); }
    Q_INVOKABLE void huoClick() { changeSpeed(-0.5); }
    Q_INVOKABLE void DianClick() { setCover(Dianji); }

    VideoPlayer *player() { return &m_player; }

signals:
    void coverChanged();

private:
    void setCover(Cover cover);
    void changeSpeed(double by);

    VideoPlayer m_player{this};
    Cover m_cover = None;
};
