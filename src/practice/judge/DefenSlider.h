#pragma once
#include <algorithm>

/// A score's bar on the result panel. It rises in steps until it has reached its ratio, so its number can end one above
/// the score that is saved: 100 for a flawless 99.
class DefenSlider {
public:
    static constexpr double StepsPerSecond = 60;

    explicit DefenSlider(float ratio = 0) : defen(std::min(ratio, 1.0f)) {}

    /// One step. False once it has arrived.
    bool rise()
    {
        if (m_value >= defen)
            return false;
        m_value = std::min(m_value + 0.002f, 1.0f);
        return true;
    }
    float value() const { return m_value; }
    int label() const { return int(m_value * 100); }
    int lastLabel() const
    {
        DefenSlider bar = *this;
        while (bar.rise()) {
        }
        return bar.label();
    }

private:
    float defen, m_value = 0;
};
