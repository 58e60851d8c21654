#include "PianoTool.h"

#include <algorithm>

namespace ToolBox {

int PianoTool::keyNumToRJkeyNum(int keyCode)
{
    if (keyCode < 1)
        return 0;
    static constexpr int fromA[] = {0, 100, 1, 2, 101, 3, 102, 4, 5, 103, 6, 104};
    const int octave = (keyCode - 1) / 12, index = fromA[(keyCode - 1) % 12];
    return index + octave * (index >= FirstBlackIndex ? 5 : 7);
}

float PianoTool::timeToPower(float time, int distrans, int, int) { return time == 0 ? 0 : distrans / time; }

float PianoTool::timeToPower1(float time, int distrans, int) { return time == 0 ? 0 : powerToPowerGrade(distrans / time); }

int PianoTool::powerToPowerGrade(float power) { return int(std::min(9.f, std::max(1.f, power / 9))); }

float PianoTool::timeCompensate(int keyNum, float time, float, float AATime, float AADistran, std::string_view type)
{
    if (type == "AB" && AATime == 0)
        time = time == 0 ? 960 : time + 800;
    else if (type == "BB")
        time -= 800;
    else if (type == "BA")
        time -= 480;
    else if (type == "CC")
        time += 800;
    return time + AADistran / (isBlack(keyNum) ? 1230 : 2460) * 160;
}

}
