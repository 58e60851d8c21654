#pragma once
#include "device/AutoPlayer.h"
#include "engine/SceneScript.h"
#include "webapi/Records.h"
#include "works/player/PianoFollower.h"

#include <QElapsedTimer>

/// The piano's side of a viewing: fetches the work's keys, hands them over, and has them played where the video is.
/// A member of a script.
class WorkPiano : public QObject {
    Q_OBJECT
public:
    using CreativeCenter = QK::WebAPI::Client::CreativeCenter;
    enum State {
        Unused,    ///< there is no piano, or it hasn't been asked yet
        Preparing, ///< the video waits for it
        Ready,
        GivenUp, ///< the video plays alone
    };

    explicit WorkPiano(SceneScript *owner);

    /// By so much the work's keys are later in its video than in its play data.
    static int offsetMs(const CreativeCenter &work);
    /// Blocks. Empty when they can't be had.
    static AutoPlayer::Keys fetchKeys(const CreativeCenter &work);

    void setWork(const CreativeCenter &work) { m_work = work; }
    /// Takes a connected piano that is still unused, and gives it the keys from this time on.
    void prepare(double fromMs);
    /// For each step of the video, and with nothing when it has ceased to move.
    void follow(std::optional<double> videoMs);
    /// The video has been moved to this time.
    void jumpTo(double videoMs) { m_follower.jumpTo(videoMs); }
    /// Stops it and leaves it to others, until the next prepare().
    void release();

    State state() const { return m_state; }

signals:
    void stateChanged();
    /// The piano has gone, or another feature has taken it.
    void lost();

private:
    void moveTo(double timeMs);
    void giveUp(const QString &why);
    void setState(State state);

    SceneScript *m_owner;
    CreativeCenter m_work;
    State m_state = Unused;
    bool m_hasKeys = false;
    AutoPlayer m_player;
    PianoFollower m_follower;
    QElapsedTimer m_sinceMove;
    double m_movedToMs = 0;
};
