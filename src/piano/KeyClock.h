#pragma once
#include <cstdint>

namespace QK::Piano::Communication::Models {

/// The times of keys travel in 24 bits, so the piano's clock begins anew after so long (4 h 40 min).
constexpr int64_t ClockRoundMs = 1 << 24;

/// Leads from the times of keys to a clock that goes on: `offsetMs`, and a round more when this key shows that the piano's has
/// begun anew. `lastMs` is where the last key stands on the clock that goes on.
constexpr int64_t offsetOf(int64_t offsetMs, uint32_t keyMs, int64_t lastMs)
{
    return offsetMs + keyMs < lastMs - ClockRoundMs / 2 ? offsetMs + ClockRoundMs : offsetMs;
}

}
