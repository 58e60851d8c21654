#include "media/video/VideoPlayer.h"

#include <QUrl>

#include <cmath>

// Data that ends earlier than this before the video does has been cut off.
static constexpr double EndToleranceSeconds = 1.5;

template <class T> void VideoPlayer::change(T &field, const T &value, void (VideoPlayer::*signal)())
{
    if (std::exchange(field, value) != value)
        emit(this->*signal)();
}

void VideoPlayer::setFile(const QString &file)
{
    const QUrl url(file);
    setSource({url.scheme() == "qrc" ? ":" + url.path() : url.isLocalFile() ? url.toLocalFile() : file, {}});
}

void VideoPlayer::setSource(const Playback::Source &source)
{
    if (source.file == m_source.file && source.address == m_source.address)
        return;
    m_source = source;
    m_playback.reset();
    m_seekWhenReady.reset();
    endMotion();
    m_frame = {};
    emit frameChanged();
    change(m_positionSeconds, 0.0, &VideoPlayer::positionChanged);
    change(m_durationSeconds, 0.0, &VideoPlayer::durationChanged);
    change(m_videoSize, QSize(), &VideoPlayer::videoSizeChanged);
    change(m_stalled, false, &VideoPlayer::stalledChanged);
    m_paused = !m_autoPlay;
    if (source.file.isEmpty() && source.address.isEmpty())
        change(m_state, Empty, &VideoPlayer::stateChanged);
    else
        open();
    emit sourceChanged();
}

void VideoPlayer::open()
{
    m_seeks = m_seeksDone = 0;
    m_playback = std::make_unique<Playback>(m_source, m_positionSeconds, std::bind_front(&VideoPlayer::take, this));
    m_playback->setBox(m_shown ? m_box : QSize());
    m_playback->setSpeed(m_speed);
    m_playback->setMuted(m_muted);
    m_state = Loading;
    emit stateChanged();
}

void VideoPlayer::setAutoPlay(bool on)
{
    change(m_autoPlay, on, &VideoPlayer::autoPlayChanged);
    if (m_state == Loading) // QML may have set the source first
        setPaused(!on);
}

void VideoPlayer::take(const Playback::Status &status, const QImage &frame)
{
    if (!frame.isNull()) {
        m_frame = frame;
        emit frameChanged();
    }
    m_seeksDone = status.seeksDone;
    const bool settled = status.started && status.seeksDone == m_seeks;
    const bool cutOff = settled && status.atEnd && status.positionSeconds < status.durationSeconds - EndToleranceSeconds;
    if (status.failed || cutOff) {
        m_playback.reset();
        endMotion();
        change(m_stalled, false, &VideoPlayer::stalledChanged);
        return change(m_state, Failed, &VideoPlayer::stateChanged);
    }
    if (!status.started)
        return;
    change(m_durationSeconds, status.durationSeconds, &VideoPlayer::durationChanged);
    change(m_videoSize, status.size, &VideoPlayer::videoSizeChanged);
    change(m_stalled, status.stalled, &VideoPlayer::stalledChanged);
    if (m_state == Loading) {
        m_state = Paused;
        if (m_seekWhenReady)
            seek(*std::exchange(m_seekWhenReady, std::nullopt));
        return setPaused(m_paused);
    }
    if (!settled || m_state == Ended)
        return;
    if (status.atEnd && m_state == Playing)
        return finish();
    trackMotion(status);
    change(m_positionSeconds, std::max(0.0, status.positionSeconds), &VideoPlayer::positionChanged);
}

void VideoPlayer::trackMotion(const Playback::Status &status)
{
    if (m_state != Playing || m_stalled || !m_shown)
        return endMotion();
    const auto before = std::exchange(m_reportedSeconds, status.positionSeconds);
    if (before && status.positionSeconds > *before) {
        m_steppedAt = status.positionTime;
        emit motionChanged();
    }
}

void VideoPlayer::endMotion()
{
    m_reportedSeconds.reset();
    if (std::exchange(m_steppedAt, std::nullopt))
        emit motionChanged();
}

std::optional<double> VideoPlayer::movingSeconds() const
{
    if (!m_steppedAt)
        return std::nullopt;
    return *m_reportedSeconds + std::chrono::duration<double>(std::chrono::steady_clock::now() - *m_steppedAt).count();
}

void VideoPlayer::finish()
{
    m_state = Ended;
    m_paused = true;
    m_playback->setPaused(true);
    endMotion();
    change(m_positionSeconds, m_durationSeconds, &VideoPlayer::positionChanged);
    emit stateChanged();
    emit ended();
}

void VideoPlayer::setPaused(bool paused)
{
    m_paused = paused;
    if (m_state == Playing || m_state == Paused) {
        m_playback->setPaused(paused || !m_shown);
        const bool leavesPause = m_state == Paused && !paused;
        m_state = paused ? Paused : Playing;
        if (paused)
            endMotion();
        else if (leavesPause && !isSeeking())
            m_reportedSeconds = m_positionSeconds;
        if (leavesPause && m_shown && !m_muted)
            sounds.raise();
    }
    emit stateChanged();
}

void VideoPlayer::reopen()
{
    if (m_state == Failed)
        open();
}

void VideoPlayer::play()
{
    reopen();
    if (m_state == Ended)
        seek(0);
    const bool goesOn = m_state == Paused && m_durationSeconds > 0;
    const double restSeconds = m_durationSeconds - m_positionSeconds;
    if (goesOn && restSeconds <= 0)
        return finish();
    setPaused(false);
    if (goesOn && restSeconds < EndToleranceSeconds) // mpv never tells of the end when it just goes on from its last frame
        seek(m_positionSeconds);
}

void VideoPlayer::pause() { setPaused(true); }

void VideoPlayer::seek(double seconds)
{
    if (!m_playback || !std::isfinite(seconds))
        return;
    if (m_state == Loading) {
        m_seekWhenReady = seconds;
        return;
    }
    seconds = std::clamp(seconds, 0.0, m_durationSeconds);
    ++m_seeks;
    m_playback->seek(seconds);
    endMotion();
    if (seconds == m_durationSeconds && m_state == Playing)
        return finish();
    if (seconds < m_durationSeconds && m_state == Ended)
        change(m_state, Paused, &VideoPlayer::stateChanged);
    change(m_positionSeconds, seconds, &VideoPlayer::positionChanged);
}

void VideoPlayer::jump(double seconds)
{
    if (m_state != Playing && m_state != Paused && m_state != Ended)
        return;
    seek(std::floor(m_positionSeconds + seconds));
    if (m_state == Paused)
        play();
}

QString VideoPlayer::clockText(double seconds)
{
    const int whole = int(std::clamp(seconds, 0.0, 1e9));
    return QString::asprintf("%02d:%02d:%02d", whole / 3600, whole / 60 % 60, whole % 60);
}

void VideoPlayer::setSpeed(double speed)
{
    if (m_playback)
        m_playback->setSpeed(speed);
    change(m_speed, speed, &VideoPlayer::speedChanged);
}

void VideoPlayer::setMuted(bool muted)
{
    if (m_playback)
        m_playback->setMuted(muted);
    change(m_muted, muted, &VideoPlayer::mutedChanged);
}

void VideoPlayer::setView(QSize pixels, bool shown)
{
    m_box = pixels;
    const bool appears = !std::exchange(m_shown, shown) && shown;
    if (m_playback)
        m_playback->setBox(shown ? pixels : QSize());
    if (m_state == Playing)
        m_playback->setPaused(!shown);
    if (m_state == Playing && appears && !m_muted)
        sounds.raise();
    if (!shown)
        endMotion();
}
