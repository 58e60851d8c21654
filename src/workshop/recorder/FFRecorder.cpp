#include "workshop/recorder/FFRecorder.h"

#include "base/Debugger.h"
#include "engine/Device.h"

#include <QDateTime>
#include <QDir>
#include <QGuiApplication>
#include <QScreen>
#include <QStandardPaths>
#include <QWindow>

static constexpr int PatienceMs = 3000;

FFRecorder::FFRecorder()
{
    connect(&m_ffmpeg, &QProcess::stateChanged, this, &FFRecorder::recordingChanged);
    connect(&m_ffmpeg, &QProcess::readyReadStandardError, this,
            [this] { m_said = (m_said + m_ffmpeg.readAllStandardError()).right(1000); });
    connect(&m_ffmpeg, &QProcess::finished, this, &FFRecorder::onFinished);
    connect(&m_ffmpeg, &QProcess::errorOccurred, this, [this](QProcess::ProcessError error) {
        if (error == QProcess::FailedToStart)
            Debugger::LogError("FFRecorder::StartRecording - " + m_ffmpeg.errorString().toStdString());
    });
}

FFRecorder::~FFRecorder()
{
    if (!IsRecording() || (m_stopping && m_ffmpeg.waitForFinished(PatienceMs)))
        return;
    Debugger::LogError("FFRecorder::OnDestroy - 录制进程非正常结束，输出文件可能无法播放。");
    m_stopping = true;
    m_ffmpeg.kill();
    m_ffmpeg.waitForFinished(PatienceMs);
}

void FFRecorder::StartRecording()
{
    if (IsRecording())
        return Debugger::LogError("FFRecorder::StartRecording - 当前已有录制进程。");
    const QStringList arguments = ParseSettings();
    if (arguments.isEmpty())
        return Debugger::LogError("FFRecorder::StartRecording - 设置不当，录制取消，请检查控制台输出。");
    Debugger::Log("FFRecorder::StartRecording - 执行命令：ffmpeg " + arguments.join(' ').toStdString());
    m_stopping = false;
    m_said.clear();
    m_ffmpeg.setProcessChannelMode(_debug ? QProcess::ForwardedChannels : QProcess::SeparateChannels);
    m_ffmpeg.start("ffmpeg", arguments);
}

void FFRecorder::StopRecording(std::function<void()> stopped)
{
    if (!IsRecording())
        return Debugger::LogError("FFRecorder::StopRecording - 当前没有录制进程，已取消操作。");
    m_stopping = true;
    m_stopped = std::move(stopped);
    m_ffmpeg.terminate(); // ffmpeg takes it as the wish to end the file properly
}

void FFRecorder::onFinished()
{
    if (!std::exchange(m_stopping, false))
        Debugger::LogError("FFRecorder - ffmpeg: " + m_said.trimmed().split('\n').last().toStdString());
    if (auto stopped = std::exchange(m_stopped, {}))
        stopped();
}

QSize FFRecorder::screenPixels()
{
    const auto *screen = QGuiApplication::primaryScreen();
    return screen->size() * screen->devicePixelRatio();
}

QStringList FFRecorder::soundInput()
{
    const QString server = QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation) + "/pulse/native";
    if (qEnvironmentVariableIsSet("PULSE_SERVER") || QFile::exists(server))
        return {"-f", "pulse", "-i", "default"};
    if (!QDir("/dev/snd").entryList({"pcm*c"}, QDir::System).isEmpty())
        return {"-f", "alsa", "-i", "default"};
    return {};
}

QSize FFRecorder::size() const
{
    const QSize screen = screenPixels();
    if (resolution == _Auto)
        return screen;
    const QSize wanted = resolution == _1280x720 ? QSize(1280, 720) : QSize(1920, 1080), size = wanted.boundedTo(screen);
    if (size.width() < wanted.width())
        Debugger::LogWarning("录制水平分辨率大于屏幕水平分辨率，已自动缩小为" + std::to_string(size.width()) + "。");
    if (size.height() < wanted.height())
        Debugger::LogWarning("录制垂直分辨率大于屏幕垂直分辨率，已自动缩小为" + std::to_string(size.height()) + "。");
    return size;
}

/// The arguments of ffmpeg; none when there is nowhere to record to.
QStringList FFRecorder::ParseSettings()
{
    const QString product = QGuiApplication::applicationDisplayName(), folderName = '/' + product + "_Records";
    const QString folders[] = {QStandardPaths::writableLocation(QStandardPaths::DesktopLocation) + folderName,
                               QCoreApplication::applicationDirPath() + folderName, Device::get().dataFolder() + folderName,
                               customOutputPath};
    const QString &folder = folders[outputPath];
    const QString name =
        fileName.isEmpty() ? product + '_' + QDateTime::currentDateTime().toString("yyyy-MM-dd-HH-mm-ss") : fileName;
    if (folder.isEmpty() || !QDir().mkpath(folder)) {
        Debugger::LogError("FFRecorder::ParseSettings - 无法创建文件夹：" + folder.toStdString());
        return {};
    }
    m_file = QDir(folder).absoluteFilePath(name + ".mp4");

    QStringList arguments{"-f", "x11grab"};
    if (recordType == GDIGRAB && !QGuiApplication::topLevelWindows().isEmpty())
        arguments += {"-window_id", QString::number(QGuiApplication::topLevelWindows().first()->winId())};
    arguments += {"-i", qEnvironmentVariable("DISPLAY", ":0")};
    arguments += soundInput();
    const QSize picture = size();
    arguments += {"-y", "-preset", "ultrafast", "-rtbufsize", "3500k"};
    arguments += {"-b:v", QString::number(bitrate) + 'k', "-r", QString::number(framerate)};
    arguments += {"-s", QString("%1x%2").arg(picture.width()).arg(picture.height()), m_file};
    return arguments;
}
