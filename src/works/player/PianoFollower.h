#pragma once
#include "piano/Models.h"

#include <deque>
#include <optional>

/// The rules by which the piano follows a work's video. It only decides; times are milliseconds of the video.
///
/// The video leads. The piano starts when the video is seen to move, and is moved when the two have drifted apart. Each
/// move lets go of the keys that are down, so a small drift waits for a rest, and no move skips or repeats a key.
class PianoFollower {
public:
    using Keys = std::vector<QK::Piano::Communication::Models::PlayKey>;

    static constexpr double SmallDriftMs = 15; ///< from here on it is mended in a rest
    static constexpr double LargeDriftMs = 35; ///< and from here on also while keys are down
    static constexpr double LostMs = 150;      ///< and from here on at any price
    static constexpr size_t DriftSamples = 7;  ///< their median counts: one late frame is no drift

    void setKeys(const Keys &keys);
    /// The keys before this time have been played or are not wanted: where the piano has stopped.
    void standAt(double timeMs);
    /// A seek has led the video here.
    void jumpTo(double videoMs);
    /// The piano has answered a command; half of the round trip is the time by which commands must lead the video.
    void noteLinkDelay(double oneWayMs);

    /// From where the piano is to play, now that the video moves; nothing when all keys are over.
    std::optional<double> start(double videoMs);
    /// For each step of the video while the piano plays: where the piano is to be moved, if at all.
    std::optional<double> correction(double videoMs, double pianoMs);

private:
    double leadMs() const;
    double medianDriftMs() const;
    std::optional<double> firstKeyIn(double fromMs, double toMs) const;
    bool isKeyDown(double timeMs) const;

    Keys m_keys; // by time
    double m_endMs = 0, m_standsAtMs = 0;
    double m_startLagMs = 0; // by so much the piano was started behind the video, to catch a key up
    std::deque<double> m_driftsMs, m_linkDelaysMs;
};
