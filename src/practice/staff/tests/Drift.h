#pragma once
#include "practice/staff/tests/MusicStand.h"

#include <gtest/gtest.h>

#include <chrono>
#include <mutex>

using Clock = std::chrono::steady_clock;

/// Hears what the piano plays by itself, and when.
class Listener {
public:
    explicit Listener(peers::PianoPeer &piano)
        : m_subscription(piano.Plays.subscribe([this](const peers::PianoPeer::Play &key) {
              const std::lock_guard guard(m_lock);
              m_heard.emplace_back(key, Clock::now());
          }))
    {}
    std::vector<std::pair<peers::PianoPeer::Play, Clock::time_point>> take()
    {
        const std::lock_guard guard(m_lock);
        return std::exchange(m_heard, {});
    }

private:
    std::mutex m_lock;
    std::vector<std::pair<peers::PianoPeer::Play, Clock::time_point>> m_heard;
    base::Subscription m_subscription;
};

inline double millisecondsOf(Clock::time_point time)
{
    return std::chrono::duration<double, std::milli>(time.time_since_epoch()).count();
}

// Playhead and piano each tell when, by their account, the song began. Whatever a busy machine delays makes that later,
// so the earliest of many readings is the true one.
inline double driftMsUntil(MusicStand &stand, Listener &listener, double endTime)
{
    const double bpm = Game4Configure::oldSetProperty.bpm;
    double playheadMs = HUGE_VAL, pianoMs = HUGE_VAL;
    listener.take();
    EXPECT_TRUE(stand.waitFor([&] { return stand.ui().phase() == UIManger::Running; }));
    const QMetaObject::Connection reading = QObject::connect(&FrameClock::get(), &FrameClock::frame, [&] {
        playheadMs = std::min(playheadMs, millisecondsOf(Clock::now()) - score::quartersToMs(stand.time(), bpm));
    });
    EXPECT_TRUE(stand.waitInRealTime([&] { return stand.time() >= endTime || stand.ui().phase() != UIManger::Running; }));
    QObject::disconnect(reading);
    for (const auto &[key, when] : listener.take())
        pianoMs = std::min(pianoMs, millisecondsOf(when) - key.time);
    return std::abs(playheadMs - pianoMs);
}
