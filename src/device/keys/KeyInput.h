#pragma once
#include "base/Event.h"
#include "device/PianoHandle.h"

#include <QElapsedTimer>
#include <QObject>

#include <bitset>

/// A key of the piano has gone down or up.
struct KeyStroke {
    int key = 0;       ///< 1 to 88
    int force = 0;     ///< 0: let go
    qint64 timeMs = 0; ///< on the piano's clock, continued over reconnections so that it never starts again
    bool isDown() const { return force > 0; }
};

/// Brings the pupil's keys to a game: a member of its script. Its signals come from the main thread's event loop, before
/// the next frame is drawn, whatever the clock's time scale. The pedal is dropped. If the piano already reports its keys
/// to another feature, this listens in.
///
///     connect(&m_keys, &KeyInput::struck, this, &Game::onKey);
///     connect(&m_keys, &KeyInput::lost, this, &Game::pause);
///     m_keys.start();
class KeyInput : public QObject {
    Q_OBJECT
public:
    using Loss = PianoHandle::Loss;

    explicit KeyInput(QObject *parent = nullptr);

    /// Asks for the keys, now or as soon as a piano is connected, and again whenever the link comes back. Does nothing
    /// while it has them. Only after Loss::Taken, and after suspend(), must it be called again.
    void start();
    /// Gives the piano up: before it plays by itself, and on leaving. No `lost` comes of it.
    void suspend();

    /// Keys are being reported.
    bool isReady() const { return m_piano.isReady(); }
    /// Keys are being reported or will be in a moment: a run may begin.
    bool hasPiano() const { return m_piano.isHeld(); }
    bool isDown(int key) const { return key > 0 && key < int(m_down.size()) && m_down[key]; }

    /// A game wants a light of the piano on or off (key 1 to 88). No piano takes lights yet, so nobody listens.
    static inline base::Event<int /*key*/, bool /*on*/> sendLight;

signals:
    /// Every key that went down comes up again: at the latest, with force 0, before `lost` and inside suspend(). A key
    /// may go down twice without coming up between; it never comes up twice.
    void struck(KeyStroke stroke);
    /// Keys come from now on: after start(), and again after each loss.
    void ready();
    /// Whenever hasPiano() has turned false, also before `ready`: a run may have begun on the strength of it.
    void lost(KeyInput::Loss why);

private:
    void takePiano();
    void onReady();
    void onLost(Loss why);
    void onKey(int key, int force, quint32 pianoMs);
    void releaseKeys();
    qint64 nowMs() const;

    PianoHandle m_piano;
    std::bitset<89> m_down;
    bool m_wanted = false;
    bool m_asked = false; // until the loss has been heard: asking again sooner would swallow it
    qint64 m_offsetMs = 0, m_lastMs = 0;
    QElapsedTimer m_sinceLast;
    base::Subscription m_reports; // last, so that it ends first
};
