#pragma once
#include "piano/KeyClock.h"
#include "piano/Models.h"

#include <algorithm>
#include <bitset>
#include <vector>

/// Follows a stream of played keys, to make up the releases that won't come when it breaks off.
class KeysDown {
public:
    using LiveKey = QK::Piano::Communication::Models::LiveKey;

    void note(const std::vector<LiveKey> &keys)
    {
        using QK::Piano::Communication::Models::ClockRoundMs;
        for (const auto &key : keys) {
            m_down[key.KeyId()] = key.Dynamics > 0;
            if (key.Time > m_latestMs || m_latestMs - key.Time > ClockRoundMs / 2)
                m_latestMs = key.Time;
            m_nextId = uint16_t(key.Id + 1);
        }
    }
    bool any() const { return m_down.any(); }
    bool isDown(int key) const { return m_down[key]; }

    /// Releases for the keys that are down, due with the last key. They count as up after this.
    std::vector<LiveKey> letGo() { return releasesOf(std::exchange(m_down, {})); }
    /// Releases for all the others: for listeners who have missed a part of the stream.
    std::vector<LiveKey> confirmUp() { return releasesOf(~m_down); }
    /// A release that changes nothing, of the lowest key that is up. Its id is used up already, so it takes no real key's.
    std::vector<LiveKey> signOfLife() const
    {
        for (uint8_t key = 1; key < m_down.size(); ++key)
            if (!m_down[key])
                return {LiveKey(uint16_t(m_nextId - 1), m_latestMs, key, 0)};
        return {};
    }

private:
    using Keys = std::bitset<90>; // 1 to 88 and the pedal

    std::vector<LiveKey> releasesOf(const Keys &keys)
    {
        std::vector<LiveKey> releases;
        for (uint8_t key = 1; key < keys.size(); ++key)
            if (keys[key])
                releases.emplace_back(m_nextId++, m_latestMs, key, 0);
        return releases;
    }

    Keys m_down;
    uint32_t m_latestMs = 0;
    uint16_t m_nextId = 0;
};
