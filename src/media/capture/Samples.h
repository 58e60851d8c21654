#pragma once
// What camera and microphone deliver, stamped on one clock.
#include <QImage>

#include <atomic>
#include <chrono>
#include <vector>

namespace capture {

using Time = std::chrono::steady_clock::time_point;
inline Time now() { return std::chrono::steady_clock::now(); }

constexpr int SampleRateHz = 48000, Channels = 2;

struct Picture {
    QImage image; ///< Format_RGB32, upright
    Time time;
};

struct Sound {
    std::vector<qint16> samples; ///< left and right in turn
    Time time;                   ///< of the first
};

/// The time in the video that is being recorded. Read from any thread; it stays after the take.
class Clock {
public:
    void start(Time time) { m_start = time; }
    void reset() { m_start = Time(); }
    bool hasStarted() const { return m_start.load() != Time(); }
    /// Where in the video that moment lies; negative before its start.
    double msAt(Time time) const { return std::chrono::duration<double, std::milli>(time - m_start.load()).count(); }

private:
    std::atomic<Time> m_start{Time()};
};

}
