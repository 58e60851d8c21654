#pragma once
#include "engine/SceneScript.h"
#include "engine/Statics.h"

#include <QImage>

/// Makes a work's default cover from its video. It takes the tenth frame, since a camera's first ones are often dark.
class GetTheFirstFrameOfVideo : public SceneScript {
    Q_OBJECT
public:
    /// The request: a local video, and the flag that is taken when work on it begins.
    static inline UserStatic<QString> path;
    static inline Flag Isvideo;

    explicit GetTheFirstFrameOfVideo(QObject *parent = nullptr);
    void Update(double) override;

    /// A cover has been asked for and isn't there yet.
    bool isBusy() const { return *Isvideo || isTaskRunning(TaskName); }
    /// Drops the request: nothing will come of it.
    void cancel();
    /// Takes the picture one second into the video, in its own size.
    void Video();

    /// The cover of a local video; null when it can't be read. Blocks.
    static QImage coverOf(const QString &video);
    /// Fills that size; what doesn't fit its shape is cut off at both ends, so that nobody is distorted.
    static QImage ScaleTexture(const QImage &source, int targetWidth, int targetHeight);
    static QImage TextureToTexture2D(const QImage &texture) { return texture.convertToFormat(QImage::Format_RGBA8888); }
    /// As JPEG.
    static QString Texture2DToBase64(const QImage &picture);

signals:
    /// Null when the video can't be read.
    void taken(const QImage &cover);

private:
    static constexpr const char *TaskName = "cover frame";
    void GetNumTextrue(QImage (*take)(const QString &video));
};
