#pragma once
#include "device/sensors/BoardText.h"

#include <array>

namespace sensors {

enum Pass { KeyTest, PassA, PassB, Sensitivity, PassCount };

/// What the server keeps of a piano's sensor calibration: "1|A|B;" to "88|A|B;", "AL|level;BL|level;data|pass|key;".
struct SensorCalibrationText {
    static constexpr int Levels = 10;

    std::array<float, KeyCount> ADataArray, BDataArray{}; ///< the readings at rest and down, from key 1
    int Al = 1, Bl = 1;                                   ///< the sensitivity levels of the two ends
    int nowPattern = KeyTest, nowKey = 1;                 ///< where the work stands

    SensorCalibrationText() { ADataArray.fill(35000); }

    std::string write() const;
    /// False at the first thing that can't be read; what was taken before it stays.
    bool read(std::string_view stored);

    /// The lowest key whose B value is not above its A value; 0: none.
    int firstUncalibratedKey() const;
    /// What is sent to the board for an end of that key.
    int64_t sensitivity(int key, int level) const;
};

}
