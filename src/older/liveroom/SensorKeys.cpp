#include "older/liveroom/SensorKeys.h"

#include "older/link/LineFields.h"
#include "practice/score/PianoTool.h"
#include "webapi/ToolImage.h"

QByteArray SensorKeys::YCPainoDataDeal(const QByteArray &line)
{
    constexpr int PedalForce = 250;
    m_resync.againCalibrationTime = 0;
    const auto number = fieldOf(line, 4, 2, 16), time = fieldOf(line, 8, 6, 16), distance = fieldOf(line, 14, 4, 16);
    if (line.size() != KeyRelay::ItemLength || !number || *number < 1 || *number > KeyRelay::Pedal || !time || !distance)
        return {};
    const int key = *number;
    auto &state = yCPianoDataStructArray[size_t(key)];
    const QByteArray event = line.mid(6, 2);
    if (event == "EE") {
        state.timeLine = fieldOf(line, 8, 10, 16).value_or(0);
        state.hasPassedB = false;
        logLine("原钢时间轴", state.timeLine, "   ", line);
    } else if (event == "AA") {
        state.aTime = *time;
        state.aDistance = *distance;
        if (key == KeyRelay::Pedal)
            return dataToDG(key, PedalForce, state.timeLine);
    } else if (event == "AB" || (event == "AC" && !state.hasPassedB)) {
        state.hasPassedB |= event == "AB";
        logLine("远程数据类型力度处理", event);
        return dataToDG(key, keyPower(key, *time, *distance), state.timeLine);
    } else if (event == "BA") {
        logLine("远程数据类型松开");
        return dataToDG(key, 0, *time / 10 + state.timeLine);
    }
    return {};
}

int SensorKeys::keyPower(int key, int time, int distance) const
{
    constexpr int Unknown = 255, Scale = 500;
    const auto &state = yCPianoDataStructArray[size_t(key)];
    const float speed = ToolBox::PianoTool::timeToPower(float(time - state.aTime), distance - state.aDistance, key, 0);
    return speed < 0 ? Unknown : Scale - int(std::min(5 * std::floor(speed), Scale - 1.f));
}

QByteArray SensorKeys::dataToDG(int key, int force, int timeMs)
{
    const auto field = [](int number, int width) { return ToolBox::ToolImage::intToSring_fixedlength(number, width).toLatin1(); };
    logLine("下面时间轴", timeMs);
    return "FAYG" + field(key, 2) + field(force, 4) + field(timeMs % 1'000'000, 6) + "FFFCFD";
}
