#include "practice/judge/KeyClock.h"

#include <algorithm>

static constexpr double Drift = 0.001;           // by which the piano's clock may be slower than the phone's
static constexpr double LongestDelaySeconds = 2; // a key that seems older means that the piano's clock has started anew

void KeyClock::observe(double stampMs, double nowSeconds)
{
    const double offset = nowSeconds - stampMs / 1000;
    const double known = m_offsetSeconds.value_or(offset) + Drift * std::max(0.0, nowSeconds - m_observedAtSeconds);
    m_offsetSeconds = offset - known > LongestDelaySeconds ? offset : std::min(offset, known);
    m_observedAtSeconds = nowSeconds;
}
