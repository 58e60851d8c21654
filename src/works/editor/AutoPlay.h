#pragma once
#include "device/AutoPlayer.h"
#include "works/roll/RollTiming.h"

namespace game5_Play {

/// Has the piano play the roll from the time under the pointer, and keeps that time in step with the keys it reports.
class AutoPlay {
public:
    /// Begins to send the keys, which are in order and numbered.
    void Init(AutoPlayer::Keys PlayKeys);
    /// The player's `started` or `refused` follows.
    void Play();
    void Stop();

    AutoPlayer *player() { return &m_player; }

private:
    void PlayRetrun(uint16_t index);

    AutoPlayer m_player;
    double m_statrTime = 0; // seconds
    // The link's thread uses these two for as long as m_reports lasts.
    AutoPlayer::Keys m_keys;
    DriftCheck m_drift;
    base::Subscription m_reports;
};

}
