#pragma once
#include "live/rtc/SoundBuffer.h"

namespace rtc {

/// Mixes the sound of the others for the speaker, and keeps it out of the own microphone's. Any thread.
class Playback {
public:
    /// What is written there is played, for as long as it lives.
    std::shared_ptr<SoundBuffer> addVoice();
    /// The speaker asks for its next samples.
    void fill(std::span<qint16> samples);
    /// Leaves the block alone unless the speaker is playing: while both sides play, the canceller ducks the near piano.
    void cancelEcho(std::span<qint16> block);

private:
    std::mutex m_lock;
    std::vector<std::weak_ptr<SoundBuffer>> m_voices;
    std::shared_ptr<EchoCanceller> m_canceller;
    std::vector<qint16> m_played; // less than a block
    capture::Time m_lastPlayed;
};

}
