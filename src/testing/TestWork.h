#pragma once
#include "piano/PlayFile.h"
#include "testing/School.h"
#include "webapi/HttpApi.h"

#include <QFile>
#include <QImage>
#include <QProcess>

/// A work that a test publishes as the signed-in user, past the screens. Failures throw.
///
///     const auto work = TestWork{.title = "小夜曲"}.publish(school);
struct TestWork {
    using CreativeCenter = QK::WebAPI::Client::CreativeCenter;
    using Keys = std::vector<QK::Piano::Communication::Models::PlayKey>;
    static constexpr int FramesPerSecond = 30;

    QString title = "测试作品";
    QString tags = "improvisation";
    QString poster = {};
    int videoSeconds = 4; ///< 0: no video, which is much quicker
    QSize videoSize{360, 204};
    int videoOffsetMs = 0;
    Keys keys = steadyKeys(10);
    bool approved = true;

    /// Short keys at even distances, each one higher than the one before, round and round.
    static Keys steadyKeys(int count, int stepMs = 250)
    {
        Keys keys;
        for (int i = 0; i < count; ++i)
            keys.emplace_back(i, i * stepMs, 20 + i % 60, 500, stepMs / 2);
        return keys;
    }

    /// The record as the server has it.
    CreativeCenter publish(School &school) const
    {
        using namespace QK::WebAPI::Client;
        CreativeCenter work;
        work.HeadLine = title;
        work.Tags = tags;
        work.PosterImg = poster;
        work.SecretCode = 7;
        work.VideoOffset = videoOffsetMs;
        work.Duration = work.VideoTime = videoSeconds;
        work.PlayFilePath = HttpApi::Upload(keysFile(school), FileTypeEnum::playwork, work.SecretCode).value().Data.value().Path;
        if (videoSeconds > 0)
            work.VideoId = HttpApi::Upload(videoFile(school), FileTypeEnum::video).value().Data.value().Id;
        work = HttpApi::CreativeAdd(work).value().Data.value();
        if (approved && school.server().command("approve " + QString::number(work.Id)))
            work.Published = 1;
        return work;
    }

    /// An MP4 with a tone, whose frames show their own number as black and white bars.
    QString videoFile(School &school) const
    {
        const QString size = QString("%1x%2").arg(videoSize.width()).arg(videoSize.height());
        const QString path = school.path(QString("work-%1-%2.mp4").arg(videoSeconds).arg(size));
        const QString bars = QString("nullsrc=s=%1x2:r=%2,format=gray,geq=lum='255*mod(floor(N/pow(2,X)),2)',"
                                     "scale=s=%3:flags=neighbor,setsar=1,format=yuv420p")
                                 .arg(Bars)
                                 .arg(FramesPerSecond)
                                 .arg(size);
        const QString arguments = QString("-v error -f lavfi -i %1 -f lavfi -i sine -t %2 -c:v libx264 -preset ultrafast -g 30 "
                                          "-threads 1 -movflags +faststart")
                                      .arg(bars)
                                      .arg(videoSeconds);
        if (!QFile::exists(path) && QProcess::execute("ffmpeg", arguments.split(u' ') << path) != 0)
            throw std::runtime_error("ffmpeg made no video");
        return path;
    }

    /// The place in such a video at which this frame stands.
    static double placeMs(const QImage &frame)
    {
        int number = 0;
        for (int bar = 0; bar < Bars; ++bar)
            number |= (qGray(frame.pixel((2 * bar + 1) * frame.width() / (2 * Bars), frame.height() / 2)) > 127) << bar;
        return number * 1000.0 / FramesPerSecond;
    }

    static constexpr int Bars = 12;

private:
    QString keysFile(School &school) const
    {
        const auto bytes = QK::Piano::Communication::Models::PlayFile::GetPlayDatas(keys);
        QFile file(school.path("work-keys.txt"));
        if (!file.open(QIODevice::WriteOnly) || file.write(reinterpret_cast<const char *>(bytes.data()), bytes.size()) < 0)
            throw std::runtime_error("the keys can't be written");
        return file.fileName();
    }
};
