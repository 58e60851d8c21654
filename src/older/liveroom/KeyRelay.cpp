/*
 * Turns key text from another piano into timed frames for this one. Each valid item gets a running
 * index, is noted in a ring of 250 places and is sent with 200 ms added to its time. When the
 * piano names frames that it has missed, the ring tells which of them were releases. The index
 * belongs to PianoResync, which sets it back to 0 when it empties the piano. Frames in
 * lJDataStructList are a separate path: step sends them when their time is up, unless confirm
 * removes them first.
 */
#include "older/liveroom/KeyRelay.h"

#include "older/link/LineFields.h"
#include "older/link/OlderPianoLink.h"
#include "webapi/ToolImage.h"
#include "webapi/YCTool.h"

// The cut keeps the frame's length fixed: 12345 in a field of four becomes 1234.
static QByteArray padded(int number, int width)
{
    return ToolBox::ToolImage::intToSring_fixedlength(number, width).left(width).toLatin1();
}

QByteArray KeyRelay::ZiBoDGDataDeal(const QByteArray &data)
{
    constexpr int ForceScale = 500, ClockPeriodMs = 1'000'000;
    auto items = data.split('|');
    // split gives at least one piece, so this holds for empty text too.
    const QByteArray rest = items.takeLast();
    for (const auto &item : items) {
        const QByteArray kind = item.left(4);
        const bool isDecimal = kind == "FAYG";
        // A bad item is skipped by itself; those after it are still relayed.
        if (item.size() != ItemLength || !(isDecimal || kind == "FADG" || kind == "FADF"))
            continue;
        const int base = isDecimal ? 10 : 16;
        const auto key = fieldOf(item, 4, 2, base), force = fieldOf(item, 6, 4, base), time = fieldOf(item, 10, 6, base);
        if (!key || !force || !time || *key < 1 || *key > Pedal || *force > ForceScale || *time >= ClockPeriodMs)
            continue;
        // FAYG is decimal and its force goes on unchanged. The hexadecimal kinds count force the
        // other way round, so 100 becomes 400, while 0 stays 0 because it means a release.
        relay(*key, isDecimal || *force == 0 ? *force : ForceScale - *force, *time);
    }
    return rest;
}

void KeyRelay::relay(int key, int force, int timeMs)
{
    const int ahead = int(clockLeadMs(timeMs, ToolBox::YCTool::BeiJingTime));
    int &index = m_resync.PianoDataIndex;
    // After 9,999 comes 10,001, which is sent as 1, so a key does not go out with the index 0.
    if (++index % 10'000 == 0) // the index 0 empties the piano
        ++index;
    // 10,000 is a multiple of 250, so the shortened index that the piano knows leads to the same
    // place: 10,001 and 1 both give place 1. Changing the ring's size must keep this.
    lJBufaArray[index % lJBufaArray.size()] = {key, force != 0, index};
    ++getNum;
    // Holds back PianoResync::followClock, which sets the piano's time only after two seconds
    // without keys.
    m_resync.nulltime = 0;
    logLine("远程钢琴数据:序号", index, "时间", timeMs, "键位", key, "力度", force, "接收总", getNum);
    logLine("下发时间轴", timeMs, "dG.key", key, "dG.power", force, " 上面误差", m_resync.misTakeTime, "时间差", ahead);
    // The delayed time starts over with the clock: 999,900 is sent as 100.
    OlderPianoLink::loaclGame().sendPageByte(lJSendDataToByte(index % 10'000, (timeMs + delayTime) % 1'000'000, key, force));
    relayed(ahead + delayTime);
}

QByteArray KeyRelay::lJSendDataToByte(int index, int timeLine, int keyNum, int power, bool iscler)
{
    // A key's time is at least 1; the frame that empties the piano keeps its 0.
    if (!iscler)
        timeLine = std::max(timeLine, 1);
    logLine("LJ字符串：index", index, "timeLine", timeLine, "keyNum", keyNum, "power", power);
    if (!iscler)
        logLine("发远程数据", index);
    return "LJ" + padded(index, 4) + padded(timeLine, 6) + padded(keyNum, 2) + padded(power, 3) + "ZY\r\n";
}

void KeyRelay::dealFrameData(const QByteArray &data)
{
    constexpr int MostKept = 100;
    logLine("远程data", data);
    auto pieces = data.split('|');
    // Text after the last bar is dropped here, not handed back as in ZiBoDGDataDeal.
    pieces.removeLast();
    for (const auto &piece : pieces) {
        const auto parts = piece.split('&');
        if (parts.size() != 5 || parts[0] != "NotMust" || parts[1] != "Piano")
            continue;
        bool hasTime = false, hasIndex = false;
        const YCData received{parts[2], parts[3].toDouble(&hasTime), parts[4].toInt(&hasIndex)};
        if (!hasTime || !hasIndex)
            continue;
        PianoYCDataList += received;
        if (PianoYCDataList.size() > MostKept)
            PianoYCDataList.removeFirst();
        logLine("收到采集数据");
    }
}

void KeyRelay::LjDownBufaDeal(const QByteArray &request)
{
    logLine("新补发请求", request);
    QByteArray answer = "resend,";
    QString indexes;
    int places = 0;
    // Five indexes of four digits follow "reneed", with one character before each. An index of 0
    // is an empty place, and an unreadable one ends the request without an answer.
    for (int at : {7, 12, 17, 22, 27}) {
        const auto index = fieldOf(request, at, 4);
        if (!index)
            return;
        if (*index == 0)
            continue;
        const auto &sent = lJBufaArray[size_t(*index) % lJBufaArray.size()];
        indexes += QString::number(sent.index) + u' ';
        if (!sent.isON) {
            answer += padded(sent.keyNum, 2) + ',';
            ++places;
        }
    }
    // The answer has five places, filled up with 00: releases of keys 40 and 52 give
    // "resend,40,52,00,00,00,num".
    answer += QByteArray("00,").repeated(5 - places) + "num";
    logLine("新补发下发", answer, indexes);
    OlderPianoLink::loaclGame().sendString(answer);
}

void KeyRelay::confirm(int index)
{
    const auto found = std::ranges::find(lJDataStructList, index, &LJDataStruct::index);
    if (found == lJDataStructList.end())
        return;
    lJDataStructList.erase(found);
    logLine("发远程数据下面已接受", index);
}

bool KeyRelay::step(double dt)
{
    auto &piano = OlderPianoLink::loaclGame();
    for (auto &frame : lJDataStructList)
        frame.distroyTime -= float(dt);
    // An overdue frame is sent once more and then forgotten, whether or not the piano confirms it.
    lJDataStructList.removeIf([&](const LJDataStruct &frame) {
        if (frame.distroyTime >= 0)
            return false;
        piano.sendPageByte(frame.data);
        logLine("补发远程数据", frame.index);
        return true;
    });
    if (!LjsendByetSum.isEmpty())
        piano.SendBytes(std::exchange(LjsendByetSum, {}));
    return !lJDataStructList.isEmpty();
}
