#pragma once
#include "live/rtc/Media.h"

#include <deque>
#include <mutex>

namespace rtc {

/// Sound between two threads that run on different clocks. It keeps a small cushion against uneven delivery, and drops what
/// piles up beyond that, so that the delay stays short.
class SoundBuffer {
public:
    static constexpr size_t CushionSamples = 30 * SamplesPerMs;

    void write(std::span<const qint16> samples);
    /// Adds the next samples to those in the block; what is missing counts as silence.
    void mixInto(std::span<qint16> block);

private:
    std::mutex m_lock;
    std::deque<qint16> m_samples;
    bool m_ranDry = true;
    size_t m_readSinceCheck = 0, m_leastLeft = SIZE_MAX;
};

}
