#include "live/rtc/SoundBuffer.h"

#include <algorithm>

namespace rtc {

void SoundBuffer::write(std::span<const qint16> samples)
{
    constexpr size_t MostSamples = 500 * SamplesPerMs; // when nobody reads
    std::lock_guard guard(m_lock);
    if (std::exchange(m_ranDry, false))
        m_samples.assign(CushionSamples, 0);
    m_samples.insert(m_samples.end(), samples.begin(), samples.end());
    if (m_samples.size() > MostSamples)
        m_samples.erase(m_samples.begin(), m_samples.end() - MostSamples);
}

void SoundBuffer::mixInto(std::span<qint16> block)
{
    constexpr size_t CheckEverySamples = 2000 * SamplesPerMs;
    std::lock_guard guard(m_lock);
    const size_t count = std::min(block.size(), m_samples.size());
    for (size_t at = 0; at < count; ++at)
        block[at] = qint16(std::clamp(block[at] + m_samples[at], -32768, 32767));
    m_samples.erase(m_samples.begin(), m_samples.begin() + count);
    m_ranDry = count < block.size();

    m_leastLeft = std::min(m_leastLeft, m_samples.size());
    if ((m_readSinceCheck += block.size()) < CheckEverySamples)
        return;
    if (m_leastLeft > 2 * CushionSamples)
        m_samples.erase(m_samples.begin(), m_samples.begin() + (m_leastLeft - CushionSamples));
    m_readSinceCheck = 0;
    m_leastLeft = SIZE_MAX;
}

}
