#include "live/rtc/Playback.h"

namespace rtc {

std::shared_ptr<SoundBuffer> Playback::addVoice()
{
    auto voice = std::make_shared<SoundBuffer>();
    std::lock_guard guard(m_lock);
    std::erase_if(m_voices, [](const auto &kept) { return kept.expired(); });
    m_voices.push_back(voice);
    return voice;
}

void Playback::fill(std::span<qint16> samples)
{
    std::ranges::fill(samples, 0);
    std::lock_guard guard(m_lock);
    for (const auto &kept : m_voices)
        if (const auto voice = kept.lock())
            voice->mixInto(samples);
    m_lastPlayed = capture::now();
    if (!m_canceller)
        return;
    m_played.insert(m_played.end(), samples.begin(), samples.end());
    for (; m_played.size() >= BlockSamples; m_played.erase(m_played.begin(), m_played.begin() + BlockSamples))
        m_canceller->played(std::span(m_played).first(BlockSamples));
}

void Playback::cancelEcho(std::span<qint16> block)
{
    std::unique_lock guard(m_lock);
    if (capture::now() - m_lastPlayed > std::chrono::seconds(1))
        return m_canceller.reset();
    if (!m_canceller)
        m_canceller = Media::get().createEchoCanceller();
    const auto canceller = m_canceller;
    guard.unlock();
    canceller->clean(block);
}

}
