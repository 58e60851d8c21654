#pragma once
#include "engine/SceneScript.h"

#include <map>

namespace sound {
class PianoSynth;
}

/// The app's own key sounds and its metronome click: a member of a script, `KeySounds m_sounds{this}`. The instrument is
/// loaded off the main thread when the scene awakes. Until it is there, without a sound card and without a display (in
/// tests) nothing is heard, but the signals and isSounding() tell the same.
class KeySounds : public SceneScript {
    Q_OBJECT
public:
    explicit KeySounds(QObject *parent = nullptr);

    /// Sounds a key (1 to 88, or 89 for the pedal) until release(). Force 500 is full volume; 0 releases.
    void press(int key, int force);
    /// The same for so many seconds of real time. A key that still sounds is struck anew.
    void play(int key, int force, double seconds);
    void release(int key);
    /// For a pause, a restart and leaving.
    void releaseAll();
    void click(bool accented, double inSeconds = 0);

    bool isSounding(int key) const { return m_secondsLeft.contains(key); }

    void Awake() override;
    void Update(double dt) override;
    void onDestroy() override;

signals:
    void sounded(int key, int force);
    void clicked(bool accented, double inSeconds);

private:
    std::shared_ptr<sound::PianoSynth> m_synth;
    std::map<int, double> m_secondsLeft; // by key
};
