#pragma once
#include "engine/SceneScript.h"
#include "media/capture/VideoRecorder.h"
#include "media/video/VideoPlayer.h"
#include "messaging/Records.h"
#include "social/compose/RecordButton.h"

/// The chat's camera page, "PhotoChild": takes a photo or a short video, shows it, and sends it to the chat that was open
/// when the page opened. The microphone is on only while a video is recorded.
class Photo : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(Step step READ step NOTIFY stepChanged)
    Q_PROPERTY(Camera *camera READ camera CONSTANT)
    Q_PROPERTY(RecordButton *shutter READ shutter CONSTANT)
    Q_PROPERTY(VideoPlayer *player READ player CONSTANT)
    /// The photo under review, or the first frame of the video.
    Q_PROPERTY(QString picture READ picture NOTIFY stepChanged)
public:
    static constexpr const char *PageName = "PhotoChild";
    enum Step { NotAllowed, Aiming, Recording, Saving, PhotoReview, VideoReview };
    Q_ENUM(Step)

    explicit Photo(QObject *parent = nullptr);
    void Awake() override { OpenStart(); }
    void Update(double dt) override { m_shutter.advance(dt); }
    void onDestroy() override;

    Q_INVOKABLE void OpenStart();
    /// The other camera, if there is one.
    Q_INVOKABLE void Change();
    Q_INVOKABLE void OnChildSendClick();
    /// Drops what is under review, for another take.
    Q_INVOKABLE void OnCHildReturnClick();
    Q_INVOKABLE static void RefuseClick();

    static QImage TextureToTexture2D(const QImage &texture) { return texture.convertToFormat(QImage::Format_RGBA8888); }
    /// A quarter turn: the pixel of column j and row i lands in column i and row (width - 1 - j).
    static QImage rotate270(const QImage &picture) { return picture.transformed(QTransform().rotate(270)); }

    Step step() const { return m_step; }
    Camera *camera() { return &m_camera; }
    RecordButton *shutter() { return &m_shutter; }
    VideoPlayer *player() { return &m_player; }
    QString picture() const { return m_take.picturePath; }

signals:
    void stepChanged();

private:
    struct Take {
        QString picturePath, videoPath;
    };
    bool canCapture() const { return m_step == Aiming && m_camera.state() == Camera::Running; }
    void GetTexture();
    void StartRecording();
    void StopRecording();
    void finishVideo(bool written);
    /// Writes the picture of a take off the main thread, and shows the review.
    void review(std::function<QImage()> picture, const QString &picturePath, const QString &videoPath);
    void fail();
    void setStep(Step step);

    Camera m_camera{this};
    RecordButton m_shutter{this};
    VideoPlayer m_player{this};
    std::unique_ptr<VideoRecorder> m_recorder;
    im::Conv m_receiver;
    Step m_step = Aiming;
    Take m_take;
    int m_videoSeconds = 0;
};
