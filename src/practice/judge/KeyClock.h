#pragma once
#include <optional>

/// Turns the piano's time stamps into the screen's time, so that a key is judged by when it was struck and not by when
/// the network and a late frame delivered it. The key that travelled fastest tells how the two clocks stand.
class KeyClock {
public:
    /// A key with this stamp has been seen at this time of the screen.
    void observe(double stampMs, double nowSeconds);
    double secondsOf(double stampMs) const { return stampMs / 1000 + m_offsetSeconds.value_or(0); }
    /// The piano counts from another start from now on.
    void reset() { m_offsetSeconds.reset(); }

private:
    std::optional<double> m_offsetSeconds;
    double m_observedAtSeconds = 0;
};
