#pragma once
// Makes and judges videos with the programs ffmpeg and ffprobe, which share no code of ours.
#include "base/Files.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QProcess>

#include <stdexcept>

namespace films {

inline QByteArray output(const QString &program, const QStringList &arguments)
{
    QProcess process;
    process.start(program, QStringList{"-v", "error"} + arguments);
    if (!process.waitForFinished(120000) || process.exitCode() != 0)
        throw std::runtime_error(program.toStdString() + ": " + process.readAllStandardError().toStdString());
    return process.readAllStandardOutput();
}

/// A dark and silent film of 320 x 180 with a flash and a beep of 0.2 s at that time.
inline void writeFlash(const QString &file, double lengthSeconds, double atSeconds)
{
    const QString during = QStringLiteral("between(t,%1,%2)").arg(atSeconds).arg(atSeconds + 0.2);
    output("ffmpeg", {"-f", "lavfi", "-i", "color=0x202020:320x180:30,drawbox=c=white:t=fill:enable='" + during + "'", "-f",
                      "lavfi", "-i", "aevalsrc='0.5*sin(6000*t)*" + during + "':s=44100", "-t", QString::number(lengthSeconds),
                      "-preset", "ultrafast", "-pix_fmt", "yuv420p", file});
}

/// What ffprobe says of the first track of that kind, "v" or "a".
inline QJsonObject track(const QString &file, const QString &kind)
{
    const QByteArray said = output("ffprobe", {"-select_streams", kind, "-show_streams", "-of", "json", file});
    return QJsonDocument::fromJson(said)["streams"][0].toObject();
}

/// Whether a take that is still being recorded has at least one fragment that is whole.
inline bool hasWholeFragment(const QString &part)
{
    const std::string written = base::readFile(part.toStdString()).value_or("");
    return written.rfind("moof") > written.find("mdat");
}

/// When each flash begins, in seconds.
inline QList<double> flashes(const QString &file)
{
    const QByteArray light = output("ffmpeg", {"-i", file, "-vf", "fps=30,scale=1:1", "-pix_fmt", "gray", "-f", "rawvideo", "-"});
    QList<double> times;
    for (qsizetype frame = 1; frame < light.size(); ++frame)
        if (uchar(light[frame]) > 128 && uchar(light[frame - 1]) <= 128)
            times << frame / 30.0;
    return times;
}

/// When each sound after a silence begins, in seconds.
inline QList<double> beeps(const QString &file)
{
    const QByteArray sound = output("ffmpeg", {"-i", file, "-vn", "-ac", "1", "-ar", "8000", "-f", "s8", "-"});
    QList<double> times;
    for (qsizetype at = 0, lastLoud = 0; at < sound.size(); ++at)
        if (qAbs(qint8(sound[at])) > 3 && at - std::exchange(lastLoud, at) > 800)
            times << at / 8000.0;
    return times;
}

}
