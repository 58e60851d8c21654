#pragma once
#include "engine/SceneScript.h"
#include "media/capture/VideoRecorder.h"

#include <QPointer>

/// The page "CameraApp", which stands in for a phone's camera app: takes one picture or one video for NativeCall.
class CameraApp : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(Camera *camera READ camera CONSTANT)
    Q_PROPERTY(bool takesVideo READ takesVideo NOTIFY stepChanged)
    Q_PROPERTY(Step step READ step NOTIFY stepChanged)
    Q_PROPERTY(int seconds READ seconds NOTIFY secondsChanged)
public:
    enum Medium { Photo, Video };
    enum Step { Aiming, Recording, Saving };
    Q_ENUM(Step)

    /// `taken` gets the path of a PNG or an MP4 in the user's cache, after the page has closed. It isn't called when the
    /// user backs out or `owner` is gone.
    using Taken = std::function<void(const QString &path)>;
    static void open(Medium medium, QObject *owner, Taken taken);

    void Awake() override;
    void Update(double dt) override;
    void onDestroy() override;

    /// Takes the picture, or starts or ends the video.
    Q_INVOKABLE void pressShutter();

    Camera *camera() { return &m_camera; }
    bool takesVideo() const { return m_call.medium == Video; }
    Step step() const { return m_step; }
    int seconds() const { return int(m_recordedSeconds); }

signals:
    void stepChanged();
    void secondsChanged();

private:
    struct Call {
        Medium medium = Photo;
        QPointer<QObject> owner;
        Taken taken;
    };
    void takePhoto();
    void startVideo();
    void finish(const QString &path, bool written);
    void setStep(Step step);

    static inline std::optional<Call> s_nextCall;
    Call m_call;
    Camera m_camera{this};
    std::unique_ptr<VideoRecorder> m_recorder;
    Step m_step = Aiming;
    double m_recordedSeconds = 0;
};
