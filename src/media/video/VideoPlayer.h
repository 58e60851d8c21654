#pragma once
#include "base/Event.h"
#include "engine/Guarded.h"
#include "media/video/Playback.h"

#include <QtQml/qqmlregistration.h>

#include <optional>

/// The app's video player (MP4). It has no looks of its own; nothing of it waits on the main thread.
///
///     VideoPlayer { id: clip; file: "qrc:/lesson/posture.mp4" }      // or a member of a script
///     VideoView { player: clip }                                      // picture, loading and failed states
///     VideoControls { player: clip }                                  // slider, times, buttons
///
/// A new source starts by itself unless `autoPlay` is off; an empty one stops and frees everything. While its picture is
/// hidden the video waits.
class VideoPlayer : public GuardedObject {
    Q_OBJECT
    QML_ELEMENT
    /// As a record gives it, relative or absolute; only http and https. A copy in the download cache is preferred.
    Q_PROPERTY(QString address READ address WRITE setAddress NOTIFY sourceChanged)
    /// A local path, "file:" or "qrc:". Never for what a server or another user has sent.
    Q_PROPERTY(QString file READ file WRITE setFile NOTIFY sourceChanged)
    Q_PROPERTY(bool autoPlay MEMBER m_autoPlay WRITE setAutoPlay NOTIFY autoPlayChanged)
    Q_PROPERTY(State state READ state NOTIFY stateChanged)
    /// It plays, or will as soon as it can: the button shows "pause".
    Q_PROPERTY(bool running READ isRunning NOTIFY stateChanged)
    Q_PROPERTY(bool stalled READ isStalled NOTIFY stalledChanged)
    Q_PROPERTY(double positionSeconds READ positionSeconds NOTIFY positionChanged)
    Q_PROPERTY(double durationSeconds READ durationSeconds NOTIFY durationChanged)
    Q_PROPERTY(QSize videoSize READ videoSize NOTIFY videoSizeChanged)
    /// The pitch is kept.
    Q_PROPERTY(double speed READ speed WRITE setSpeed NOTIFY speedChanged)
    Q_PROPERTY(bool muted READ isMuted WRITE setMuted NOTIFY mutedChanged)
public:
    enum State { Empty, Loading, Playing, Paused, Ended, Failed };
    Q_ENUM(State)
    using GuardedObject::GuardedObject;

    /// One of them begins to sound, for the first time or again. What can't be followed beside it pauses. Main thread.
    static inline base::Event<> sounds;

    QString address() const { return m_source.address; }
    void setAddress(const QString &address) { setSource({{}, address}); }
    QString file() const { return m_source.file; }
    void setFile(const QString &file);
    void setAutoPlay(bool on);

    /// After the end it starts again; after a failure it tries again where it was.
    Q_INVOKABLE void play();
    /// After a failure: tries again where it was, and stays paused if it was to.
    Q_INVOKABLE void reopen();
    Q_INVOKABLE void pause();
    /// To the exact frame, within the video; it goes on playing or stays paused.
    Q_INVOKABLE void seek(double seconds);
    /// So far forward or back, to a whole second, and plays from there.
    Q_INVOKABLE void jump(double seconds);
    /// "01:02:03"
    Q_INVOKABLE static QString clockText(double seconds);

    State state() const { return m_state; }
    bool isRunning() const { return m_state == Playing || (m_state == Loading && !m_paused); }
    bool isStalled() const { return m_stalled; }
    bool isSeeking() const { return m_playback && m_seeksDone != m_seeks; }
    double positionSeconds() const { return m_positionSeconds; }
    /// Where the video is at this very moment, also between two frames. Nothing while it doesn't really move: paused,
    /// hidden, seeking, stalled, or before its first step after one of those. For what must keep in step with it.
    std::optional<double> movingSeconds() const;
    double durationSeconds() const { return m_durationSeconds; }
    QSize videoSize() const { return m_videoSize; }
    double speed() const { return m_speed; }
    void setSpeed(double speed);
    bool isMuted() const { return m_muted; }
    void setMuted(bool muted);

    // For VideoPicture
    QImage frame() const { return m_frame; }
    void setView(QSize pixels, bool shown);

signals:
    void sourceChanged();
    void autoPlayChanged();
    void stateChanged();
    void stalledChanged();
    void positionChanged();
    void durationChanged();
    void videoSizeChanged();
    void speedChanged();
    void mutedChanged();
    void frameChanged();
    /// It has taken a step, or has ceased to move: see movingSeconds().
    void motionChanged();
    /// It has played to its end.
    void ended();

private:
    void setSource(const Playback::Source &source);
    void open();
    void take(const Playback::Status &status, const QImage &frame);
    void setPaused(bool paused);
    void finish();
    void trackMotion(const Playback::Status &status);
    void endMotion();
    template <class T> void change(T &field, const T &value, void (VideoPlayer::*signal)());

    Playback::Source m_source;
    std::unique_ptr<Playback> m_playback;
    State m_state = Empty;
    bool m_autoPlay = true, m_paused = false, m_stalled = false, m_muted = false, m_shown = true;
    double m_positionSeconds = 0, m_durationSeconds = 0, m_speed = 1;
    int m_seeks = 0, m_seeksDone = 0;
    std::optional<double> m_seekWhenReady;
    std::optional<double> m_reportedSeconds;                          // the last position since it was told to move
    std::optional<std::chrono::steady_clock::time_point> m_steppedAt; // when it stepped to that position
    QSize m_videoSize, m_box;
    QImage m_frame;
};
