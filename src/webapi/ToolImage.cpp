#include "webapi/ToolImage.h"

#include <algorithm>
#include <cmath>

namespace ToolBox {

namespace {

QString part(float value, int digits) { return ToolImage::intToSring_fixedlength(int(value), digits); }
QString seconds(float time) { return part(std::fmod(time, 60.f), 2); }
QString minutes(float time) { return part(std::fmod(time, 3600.f) / 60, 2); }
QString milliseconds(float time) { return part(std::fmod(time, 1.f) * 1000, 3); }

}

QString ToolImage::floatToTime(float time) { return part(time / 3600, 2) + u':' + minutes(time) + u':' + seconds(time); }
QString ToolImage::floatToTime1(float time) { return minutes(time) + u':' + seconds(time) + u':' + milliseconds(time); }
QString ToolImage::floatToTime2(float time) { return seconds(time) + u':' + milliseconds(time); }

int ToolImage::KeyNumChange_colorAndIndex(int keyNum)
{
    // From A0 on; the octaves above repeat from the fourth key, C.
    static constexpr int first[] = {1, 101, 2, 3, 103, 4, 104, 5, 6, 106, 7, 107, 8, 108, 9};
    if (keyNum < 1)
        return keyNum;
    const int octaves = keyNum < 16 ? 0 : (keyNum - 4) / 12;
    return first[keyNum - 12 * octaves - 1] + 7 * octaves;
}

QString ToolImage::intToSring_fixedlength(int num, int length) { return QString::number(num).rightJustified(length, u'0'); }

}
