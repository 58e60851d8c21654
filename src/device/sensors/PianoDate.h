#pragma once
#include "device/sensors/BoardText.h"

#include <array>

namespace sensors {

/// The debug screen's configured value for each key, as "pianoDate.txt" has them: lines of the index (key - 1), a space
/// and the value.
struct PianoDate {
    std::array<float, KeyCount> values{};
    bool isWhole = true; ///< no bad line ended the reading

    static PianoDate read(std::string_view text);
    std::string write() const;
};

}
