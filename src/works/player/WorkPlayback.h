#pragma once
#include "works/player/ViewedWork.h"
#include "works/player/WorkPiano.h"

/// One viewing of a work: its video, with the piano in step. The user's wishes go to the video; the piano follows what
/// the video then really does.
class WorkPlayback : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("the player's script owns it")
    Q_PROPERTY(VideoPlayer *video READ video CONSTANT)
    Q_PROPERTY(Phase phase READ phase NOTIFY phaseChanged)
    /// What the piano has to do with it just now, for the user.
    Q_PROPERTY(QString pianoText READ pianoText NOTIFY pianoChanged)
    Q_PROPERTY(bool withPiano READ isWithPiano NOTIFY pianoChanged)
public:
    enum Phase {
        Waiting, ///< for the work, the video's data or the piano
        Playing,
        Paused,
        Ended,
        Failed,
    };
    Q_ENUM(Phase)

    static constexpr double EndSeconds = 0.15; ///< so near to its end the video is over
    /// Real time without progress after which the video has failed.
    static inline double PatienceSeconds = 15;

    explicit WorkPlayback(QObject *parent = nullptr);

    /// Plays from the beginning, as soon as the video and a connected piano are ready.
    void start(const ViewedWork &work);
    /// The play and pause button.
    Q_INVOKABLE void OnPlayOrPause();
    void pause();
    /// Moves there and plays on.
    void SetVideoTimeValueChange(double seconds);
    Q_INVOKABLE void RestartPlay() { SetVideoTimeValueChange(0); }
    /// After a failure: loads the video again.
    void OnLoadFailed() { start(m_work); }
    /// Pauses. A piano that has come gets the keys when the user plays on.
    void onPianoChanged();

    const ViewedWork &work() const { return m_work; }
    VideoPlayer *video() { return &m_video; }
    Phase phase() const { return m_phase; }
    QString pianoText() const;
    bool isWithPiano() const { return m_piano.state() == WorkPiano::Ready; }

    void Update(double) override;
    void onDestroy() override;

signals:
    void phaseChanged();
    void pianoChanged();

private:
    void play();
    void playIfPianoAllows();
    void followVideo();
    void onVideoStateChanged();
    void fail();
    bool isStarved() const;
    void updatePhase();

    ViewedWork m_work;
    VideoPlayer m_video;
    WorkPiano m_piano{this};
    bool IsPlayOrPause = true; // the user wants it to play
    bool m_hasFailed = false;
    Phase m_phase = Waiting;
    QElapsedTimer m_sinceProgress;
};
