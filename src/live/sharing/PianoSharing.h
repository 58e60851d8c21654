#pragma once
#include "device/PianoHandle.h"
#include "engine/SceneScript.h"
#include "live/sharing/KeysDown.h"
#include "live/sharing/TimelineRule.h"

#include <QTimer>

#include <atomic>
#include <map>

/// This user's piano in a class or a call. As the source it reports its keys to the relay and its timeline to the video;
/// as a receiver it plays the relay's keys on the timeline from the video. A piano or a relay that comes back takes up
/// its role again.
class PianoSharing : public SceneScript {
    Q_OBJECT
public:
    enum class AuthorityMode { None, Source, Receiver };
    enum class PiaonState { NotStarted, ModeConfirmed, Started, DelayMeasured };
    /// A stream that has been silent for so long with keys down has broken off at the source's end.
    static constexpr double SilenceSeconds = 15;

    explicit PianoSharing(QObject *parent);

    /// Takes part, through this relay, until end().
    void begin(const QString &relayIp, int relayPort, const QString &selfId, const QString &holderId);
    /// Names the user whose piano is the source. Naming the present one changes nothing.
    void authority_Changer(const QString &authority_Id);
    /// Connects anew: the old link may be a dead one that nobody has noticed yet.
    void renewRelay();
    /// Frees the piano and leaves the relay.
    void end();
    /// An SEI message of this user's video.
    void takeTimeline(const QString &userId, const QByteArray &message);

    const QString &authorityId() const { return m_authorityId; }
    AuthorityMode authorityMode() const { return m_mode; }
    PiaonState piaonState() const { return m_state; }
    int pianoDelayMs() const { return m_pianoDelayMs; }
    int serverDelayMs() const { return m_serverDelayMs; }

    void Update(double dt) override;
    void onDestroy() override { end(); }

signals:
    void authorityChanged();
    /// The state of piano or relay, or one of the delays.
    void statusChanged();

private:
    void listen();
    void takePiano();
    void onPianoReady();
    void onPianoLost(PianoHandle::Loss why);
    void forgetStream();
    void watchSilence(double dt);
    void theout();
    void connectRelay();
    void RetransmissionStart();
    void letGoOfKeys();
    void repeatReleases();
    void Piano_Show_Delay(int delayMs);
    void setState(PiaonState state);

    PianoHandle m_piano;
    TimelineRule m_timeline;
    KeysDown m_keys;
    std::map<uint16_t, QK::Piano::Communication::Models::LiveKey> m_releases; // by id: this piano has yet to confirm them
    base::Subscription m_pianoDelays;
    QTimer m_timer; // in real time, like the piano's clock
    QString m_selfId, m_authorityId, m_relayIp;
    int m_relayPort = 0;
    AuthorityMode m_mode = AuthorityMode::None;
    PiaonState m_state = PiaonState::NotStarted;
    std::atomic<bool> m_sendsTimeline = false; // read on the piano's thread
    unsigned m_connection = 0;                 // of the piano that was last asked for its mode
    bool m_listening = false, m_pianoTaken = false, m_relayWasUp = false;
    int m_secondsToRetry = 0;
    double m_silentSeconds = 0;
    int m_pianoDelayMs = 0, m_serverDelayMs = 0;
};
