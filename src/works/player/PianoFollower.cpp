#include "works/player/PianoFollower.h"

#include <algorithm>
#include <cmath>
#include <limits>

using QK::Piano::Communication::Models::PlayKey;

static constexpr size_t LinkDelaySamples = 3;
static constexpr double MoveMarginMs = 10; // how well we know where the piano is when a move reaches it

static void keepLast(std::deque<double> &samples, double sample, size_t count)
{
    samples.push_back(sample);
    if (samples.size() > count)
        samples.pop_front();
}

void PianoFollower::setKeys(const Keys &keys)
{
    m_keys = keys;
    std::ranges::stable_sort(m_keys, {}, &PlayKey::Time);
    m_endMs = 0;
    for (const PlayKey &key : m_keys)
        m_endMs = std::max<double>(m_endMs, key.Time + key.Length);
}

void PianoFollower::standAt(double timeMs) { m_standsAtMs = timeMs; }

// Nobody misses a key at the very place of a seek, and playing it late would make the following ones late too.
void PianoFollower::jumpTo(double videoMs) { standAt(videoMs > 0 ? std::numeric_limits<double>::infinity() : 0); }

void PianoFollower::noteLinkDelay(double oneWayMs) { keepLast(m_linkDelaysMs, oneWayMs, LinkDelaySamples); }

// A busy moment makes an answer late, never early: the quickest of the last ones is the link's own.
double PianoFollower::leadMs() const { return m_linkDelaysMs.empty() ? 0 : std::ranges::min(m_linkDelaysMs); }

std::optional<double> PianoFollower::start(double videoMs)
{
    m_driftsMs.clear();
    const double dueMs = videoMs + leadMs();
    // The video is a frame ahead by the time it is seen to move. A key in that frame is better late than lost.
    const double fromMs = firstKeyIn(std::max(m_standsAtMs, dueMs - LostMs), dueMs).value_or(dueMs);
    m_startLagMs = dueMs - fromMs;
    return fromMs < m_endMs ? std::optional(fromMs) : std::nullopt;
}

std::optional<double> PianoFollower::correction(double videoMs, double pianoMs)
{
    keepLast(m_driftsMs, pianoMs - videoMs, DriftSamples);
    // The lag of a start is known without measuring, and is made up in the first rest.
    const bool isMeasured = m_driftsMs.size() == DriftSamples;
    const double driftMs = isMeasured ? medianDriftMs() : -m_startLagMs, sizeMs = std::abs(driftMs);
    const double fromMs = pianoMs + leadMs(), toMs = std::max(0.0, fromMs - driftMs);
    if (sizeMs < SmallDriftMs)
        return std::nullopt;
    if (sizeMs < LostMs && firstKeyIn(std::min(fromMs, toMs) - MoveMarginMs, std::max(fromMs, toMs) + MoveMarginMs))
        return std::nullopt;
    if ((sizeMs < LargeDriftMs || !isMeasured) && isKeyDown(fromMs))
        return std::nullopt;
    m_driftsMs.clear();
    m_startLagMs = 0;
    return toMs;
}

double PianoFollower::medianDriftMs() const
{
    auto sorted = m_driftsMs;
    std::ranges::sort(sorted);
    return sorted[sorted.size() / 2];
}

std::optional<double> PianoFollower::firstKeyIn(double fromMs, double toMs) const
{
    const auto key = std::ranges::lower_bound(m_keys, fromMs, {}, [](const PlayKey &one) { return double(one.Time); });
    return key != m_keys.end() && key->Time <= toMs ? std::optional<double>(key->Time) : std::nullopt;
}

bool PianoFollower::isKeyDown(double timeMs) const
{
    return std::ranges::any_of(m_keys,
                               [timeMs](const PlayKey &key) { return key.Time <= timeMs && timeMs < key.Time + key.Length; });
}
