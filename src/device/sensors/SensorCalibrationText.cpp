/*
 * Writes and reads the stored calibration as entries parted by ";" with fields parted by "|", and
 * derives from it what the board is sent. Reading goes by position: entries 0 to 87 are the keys,
 * 88 and 89 the levels, 90 the state of the work.
 */
#include "device/sensors/SensorCalibrationText.h"

#include <cmath>

namespace sensors {

std::string SensorCalibrationText::write() const
{
    std::string text;
    for (int key = 1; key <= KeyCount; ++key)
        text += std::to_string(key) + '|' + decimalText(ADataArray[key - 1]) + '|' + decimalText(BDataArray[key - 1]) + ';';
    return text + "AL|" + std::to_string(Al) + ";BL|" + std::to_string(Bl) + ";data|" + std::to_string(nowPattern) + '|'
           + std::to_string(nowKey) + ';';
}

bool SensorCalibrationText::read(std::string_view stored)
{
    std::string text(stored);
    std::erase_if(text, [](char c) { return c == ' ' || c == '\r' || c == '\n'; });
    const auto entries = split(text, ';');
    // A missing entry or field reads as empty, which the number parsers then refuse.
    const auto field = [&](size_t entry, size_t part) {
        const auto parts = split(entry < entries.size() ? entries[entry] : "", '|');
        return part < parts.size() ? parts[part] : "";
    };

    for (const auto &[entry, level] : {std::pair{KeyCount, &Al}, {KeyCount + 1, &Bl}}) {
        const int number = wholeNumber(field(entry, 1)).value_or(0);
        if (number < 1 || number > Levels)
            return false;
        *level = number;
    }
    for (size_t index = 0; index < KeyCount; ++index) {
        const auto a = decimalNumber(field(index, 1)), b = decimalNumber(field(index, 2));
        if (!a || !b || std::abs(*a) > 0x1p31f || std::abs(*b) > 0x1p31f) // no reading is larger
            return false;
        ADataArray[index] = *a;
        BDataArray[index] = *b;
    }
    // A text without the state is complete; pass and key stay as they were.
    if (field(KeyCount + 2, 0).empty())
        return true;
    const auto pass = wholeNumber(field(KeyCount + 2, 1)), key = wholeNumber(field(KeyCount + 2, 2));
    if (!pass || !key)
        return false;
    nowPattern = *pass >= PassA && *pass <= Sensitivity ? *pass : KeyTest;
    // Only passes A and B resume at a key: "data|1|12" goes on at key 12, while "data|3|90" starts
    // the sensitivities at step 1.
    nowKey = (*pass == PassA || *pass == PassB) && isKey(*key) ? *key : 1;
    return true;
}

int SensorCalibrationText::firstUncalibratedKey() const
{
    for (int key = 1; key <= KeyCount; ++key)
        if (BDataArray[key - 1] <= ADataArray[key - 1])
            return key;
    return 0;
}

int64_t SensorCalibrationText::sensitivity(int key, int level) const
{
    // The fraction is cut before the level multiplies: a difference of 10050 gives 301.5, so 301,
    // and 3010 at level 10.
    return level * int64_t((BDataArray[key - 1] - ADataArray[key - 1]) * 0.5f * 0.6f / 10.0f);
}

}
