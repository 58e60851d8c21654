#pragma once
#include <algorithm>
#include <chrono>
#include <cstdint>
#include <limits>
#include <optional>

namespace QK::Piano::Communication::Manager {

/// A clock in ms that runs from a given reading on. Without one it stands at its greatest value.
class Timeline {
public:
    using Clock = std::chrono::steady_clock;
    void set(uint32_t ms) { start = Clock::now() - std::chrono::milliseconds(ms); }
    void forget() { start.reset(); }
    uint32_t now() const
    {
        constexpr int64_t most = std::numeric_limits<uint32_t>::max();
        if (!start)
            return uint32_t(most);
        return uint32_t(
            std::min<int64_t>(std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - *start).count(), most));
    }

private:
    std::optional<Clock::time_point> start;
};

}
