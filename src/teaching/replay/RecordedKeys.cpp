#include "teaching/replay/RecordedKeys.h"

#include "piano/KeyClock.h"

#include <algorithm>

bool RecordedKeys::addLiveKeys(const Keys &keys)
{
    constexpr qint64 DayMs = 24 * 3600 * 1000; // no window is longer
    const size_t before = m_keys.size();
    for (LiveKey key : keys) {
        if (key.KeyId() < 1 || key.KeyId() > 89)
            continue;
        m_offsetMs = QK::Piano::Communication::Models::offsetOf(m_offsetMs, key.Time, m_latestMs);
        m_latestMs = m_offsetMs + key.Time;
        key.Time = uint32_t(m_latestMs);
        if (m_latestMs <= DayMs)
            m_keys.push_back(key);
    }
    if (!std::ranges::is_sorted(m_keys, {}, &LiveKey::Time))
        std::ranges::stable_sort(m_keys, {}, &LiveKey::Time);
    return m_keys.size() > before;
}

size_t RecordedKeys::firstFrom(uint32_t timeMs) const
{
    return size_t(std::ranges::lower_bound(m_keys, timeMs, {}, &LiveKey::Time) - m_keys.begin());
}

QList<RecordedKeys::Column> RecordedKeys::BakePlayList() const
{
    if (m_keys.empty())
        return {};
    std::vector<int> counts(lengthMs() / 1000 + 1);
    for (const LiveKey &key : m_keys)
        ++counts[key.Time / 1000];
    const qint64 full = std::max(std::ranges::max(counts), HistogramHeight);
    QList<Column> columns;
    for (size_t second = 0; second < counts.size(); ++second) {
        const int x = int(HistogramWidth * second / counts.size());
        if (columns.isEmpty() || columns.last().x != x)
            columns.append({x, 0});
        const int top = std::min(int(qint64(counts[second]) * HistogramHeight / full), HistogramHeight - 1);
        columns.last().top = std::max(columns.last().top, top);
    }
    return columns;
}
