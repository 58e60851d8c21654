#pragma once
#include "piano/Models.h"

#include <QList>

/// The keys of a practice record, in the order of their times, which go on where the piano's clock began anew.
class RecordedKeys {
public:
    using LiveKey = QK::Piano::Communication::Models::LiveKey;
    using Keys = std::vector<LiveKey>;

    static constexpr int HistogramWidth = 1920, HistogramHeight = 200;
    /// A column of the histogram: it reaches from the bottom row, 0, up to row `top`.
    struct Column {
        int x = 0, top = 0;
        bool operator==(const Column &) const = default;
    };

    /// Takes further keys of the record, but for those that a piano doesn't have. False when none is left.
    bool addLiveKeys(const Keys &keys);

    const Keys &liveKeys() const { return m_keys; }
    uint32_t lengthMs() const { return m_keys.empty() ? 0 : m_keys.back().Time; }
    /// The index of the first key at or after this time.
    size_t firstFrom(uint32_t timeMs) const;
    /// The keys per second, a column for each second. Of seconds that share a column the busiest is seen.
    QList<Column> BakePlayList() const;

private:
    Keys m_keys;
    qint64 m_offsetMs = 0, m_latestMs = 0;
};
