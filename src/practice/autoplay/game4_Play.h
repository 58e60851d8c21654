#pragma once
#include "device/AutoPlayer.h"
#include "practice/score/KeyList.h"

/// Auto-play of the staff screen on the piano. The keys follow the settings in force (tempo, auto-play hand, forces) and are sent
/// again by themselves when those have changed. Its end stops the piano and gives it up.
///
/// To keep the playhead with the piano: let it stand after `Play_Start` until `started`, then set it to `time()` in
/// every frame while `isPlaying()`.
class game4_Play : public QObject {
    Q_OBJECT
public:
    /// A key that the pupil played; times count quarters of playing time, as `noteAttribute::time` does.
    struct PlayedKey {
        double time = 0, timeLength = 0;
        int key = 0, force = 0;
        bool isUp = true;
    };

    /// Where the next start is, in quarters of playing time.
    static inline double StarTime = 0;

    explicit game4_Play(QObject *parent = nullptr);

    /// Stops, and sets `StarTime` to 0. The score must live until the next call or this object's end.
    void setScore(const score::Score *score);
    /// Plays these in place of the score.
    void setPlayedKeys(std::optional<std::vector<PlayedKey>> keys) { m_playedKeys = std::move(keys); }

    /// Takes the piano and sends the keys ahead of a start. Does nothing without a piano, or if it has these keys.
    void Play_Init();
    /// Plays from `StarTime`, up to `endTime` if that is given (keys that begin there are left out). One of `started`,
    /// `refused` and `lost` follows, unless it is stopped before.
    void Play_Start(std::optional<double> endTime = {});
    void Play_Stop() { m_player.stop(); }
    /// Stops and gives the piano up, so that it can report the pupil's keys again.
    void Play_Quit() { m_player.release(); }
    /// Moves the piano to an entry of `noteArray`.
    void TimeLineSet(int index);

    bool isPlaying() const { return m_player.state() == AutoPlayer::State::Playing; }
    /// Where the piano is at this moment, in quarters of playing time.
    double time() const { return score::msToQuarters(m_player.positionMs(), m_bpm); }

signals:
    void started(double time);
    /// The last key is up. Rests may follow in the score, so the run need not be over.
    void finished();
    void refused(const QString &message);
    void lost(PianoHandle::Loss why);

private:
    std::vector<score::TimedKey> keysInForce() const;
    void loadIfChanged();
    uint32_t msOf(double time) const;
    void callback_Init();

    const score::Score *m_score = nullptr;
    std::optional<std::vector<PlayedKey>> m_playedKeys;
    std::vector<score::TimedKey> m_loaded;
    double m_bpm = score::DefaultBpm; // of the loaded keys
    AutoPlayer m_player;
    std::vector<base::Subscription> m_logging;
};
