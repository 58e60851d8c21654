#include "works/publish/GetTheFirstFrameOfVideo.h"

#include "media/capture/VideoFrames.h"

#include <QBuffer>

static constexpr int CoverFrame = 10, FramesPerSecond = 30;
static constexpr double FramePatienceSeconds = 20;

GetTheFirstFrameOfVideo::GetTheFirstFrameOfVideo(QObject *parent) : SceneScript(parent) { setAlwaysTicks(true); }

void GetTheFirstFrameOfVideo::Update(double)
{
    if (Isvideo.take())
        GetNumTextrue(coverOf);
}

QImage GetTheFirstFrameOfVideo::coverOf(const QString &video)
{
    return ScaleTexture(capture::frameOfVideo(video, CoverFrame), 1920, 1080);
}

void GetTheFirstFrameOfVideo::Video()
{
    GetNumTextrue([](const QString &video) { return TextureToTexture2D(capture::frameOfVideo(video, FramesPerSecond)); });
}

void GetTheFirstFrameOfVideo::GetNumTextrue(QImage (*take)(const QString &video))
{
    runTask(
        TaskName, FramePatienceSeconds, [file = *path, take] { return take(file); },
        [this](auto frame) { emit taken(frame ? *frame : QImage()); });
}

void GetTheFirstFrameOfVideo::cancel()
{
    Isvideo = false;
    cancelTask(TaskName);
}

QImage GetTheFirstFrameOfVideo::ScaleTexture(const QImage &source, int targetWidth, int targetHeight)
{
    if (source.isNull())
        return {};
    const QSize target(targetWidth, targetHeight), kept = target.scaled(source.size(), Qt::KeepAspectRatio);
    const QPoint corner((source.width() - kept.width()) / 2, (source.height() - kept.height()) / 2);
    return source.copy({corner, kept}).scaled(target, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

QString GetTheFirstFrameOfVideo::Texture2DToBase64(const QImage &picture)
{
    QBuffer jpeg;
    picture.save(&jpeg, "JPEG");
    return QString::fromLatin1(jpeg.data().toBase64());
}
