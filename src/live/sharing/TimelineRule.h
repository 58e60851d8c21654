#pragma once
#include "piano/KeyClock.h"

#include <charconv>
#include <cstdint>
#include <optional>
#include <string_view>

/// What a receiving piano does with the timelines that ride in the source's video. One that never arrives changes
/// nothing. The window of the drift check is that of Piano_Live::AlignTime.
class TimelineRule {
public:
    /// The piano stays so far behind the picture, so that a key has arrived before it is due.
    static constexpr uint32_t LagMs = 300;

    struct Step {
        enum Kind { Start, CheckDrift } kind;
        uint32_t timelineMs;
        bool operator==(const Step &) const = default;
    };

    /// Nothing for a text that is no timeline.
    std::optional<Step> take(std::string_view text)
    {
        uint32_t sourceMs = 0;
        const char *end = text.data() + text.size();
        if (const auto read = std::from_chars(text.data(), end, sourceMs); read.ec != std::errc() || read.ptr != end)
            return {};
        sourceMs %= QK::Piano::Communication::Models::ClockRoundMs;
        // A timeline runs backwards when the source's piano has begun anew, or its clock has.
        const bool starts = IsNeedAlignTime() || sourceMs < *m_lastMs;
        m_lastMs = sourceMs;
        return Step{starts ? Step::Start : Step::CheckDrift, sourceMs > LagMs ? sourceMs - LagMs : sourceMs};
    }
    /// The piano still waits for its first timeline.
    bool IsNeedAlignTime() const { return !m_lastMs; }

private:
    std::optional<uint32_t> m_lastMs;
};
