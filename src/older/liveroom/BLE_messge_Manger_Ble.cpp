/*
 * Turns the text that the piano sends into calls on the objects that need it. On the home scene,
 * step joins newly arrived text to the unfinished line of an earlier frame and cuts it at line
 * feeds. take then chooses a handler by the first two letters: the piano link, the shared resync
 * and relay, or takeKey. Accepted keys gather in PianoMessgeSum and leave together through
 * keysCollected at the end of the step.
 */
#include "older/liveroom/BLE_messge_Manger_Ble.h"

#include "engine/Scenes.h"
#include "engine/Statics.h"
#include "older/link/LineFields.h"
#include "older/link/OlderPianoLink.h"
#include "shell/HomeServices.h"
#include "social/ChatService.h"
#include "webapi/ToolImage.h"
#include "webapi/YCTool.h"

#include <QTime>

static const HomeService<BLE_messge_Manger_Ble> lineHandler;

// The chat's timing messages hold the sender's clock.
static const base::Subscription timingLog = ChatService::timingMessage.subscribe([](double sentMs) {
    if (BLE_messge_Manger_Ble::resync.isCanSendPianoMessg)
        return;
    constexpr int LeadMs = 300;
    const double nowMs = ToolBox::YCTool::BeiJingTime;
    logLine("测试数据IM:", nowMs, ":", sentMs);
    // The lead is worked out across the clock's restart: a message sent at 999,900 and read at 100
    // gives -200, which is logged as 100.
    logLine("下发时间间隔:", clockLeadMs(sentMs, nowMs) + LeadMs, "过来时间:", sentMs, "世界时间：", nowMs);
});

static QString timeOfDay() { return QTime::currentTime().toString("mm-ss-zzz"); }

// What the lines begin with, how long they are at least, and what stands at a place in them.
struct BLE_messge_Manger_Ble::Kind {
    const char *begin;
    int length, markAt;
    const char *mark;
    std::function<void(BLE_messge_Manger_Ble &, const QByteArray &)> take;
};

// Lines with an unknown beginning are logged. A line of a known kind that is too short or lacks
// its mark is dropped silently, so the handlers may cut their fields without testing the length
// again.
void BLE_messge_Manger_Ble::take(const QByteArray &line)
{
    static auto &piano = OlderPianoLink::loaclGame();
    // For "ZD0012ZY" the piano link gets "ZD" and "0012".
    static const auto songLine = [](auto &, auto &line) { piano.lineArrived(line.left(2), line.mid(2, 4)); };
    static const auto answer = [](auto &, auto &line) { resync.takeAnswer(line); };
    static const Kind kinds[] = {
        {"ZD", 8, 6, "ZY", songLine},
        {"ZC", 8, 6, "ZY", songLine},
        {"ZR", 8, 6, "ZY",
         [](auto &, auto &line) {
             piano.linePlayed(line.mid(2, 4));
             logLine(line.left(8));
         }},
        {"AS", 13, 0, "ASKTIM=", answer},
        {"XG", 0, 0, "XGTIMOKXY", answer},
        {"LJ", 33, 0, "LJTIME=", answer},
        {"Cl", 0, 0, "Cler is OK", answer},
        {"PR", 0, 0, "PROK", answer},
        {"CJ", 0, 0, "CJOK", answer},
        {"li", 0, 0, "linkok", [](auto &, auto &) { piano.linkAccepted(); }},
        {"ac", 9, 0, "ackLJ", [](auto &, auto &line) { relay.confirm(fieldOf(line, 5, 4).value_or(0)); }},
        {"re", 35, 0, "reneed", [](auto &, auto &line) { relay.LjDownBufaDeal(line.left(35)); }},
        {"FA", 22, 18, "FCFD", [](auto &self, auto &line) { self.takeKey(line.left(KeyRelay::ItemLength)); }},
    };
    const auto kind = std::ranges::find_if(kinds, [&](const Kind &kind) { return line.startsWith(kind.begin); });
    if (kind == std::end(kinds))
        logLine("异常数据:", line);
    else if (line.size() >= kind->length && line.mid(kind->markAt).startsWith(kind->mark))
        kind->take(*this, line);
}

// Fields are hexadecimal. "FADF2801F400C3500AFCFD" is key 40, force 500, time 50,000 and number
// 10. DF is a key as it is played, DB the answer to a query; other kinds are ignored.
void BLE_messge_Manger_Ble::takeKey(const QByteArray &line)
{
    constexpr int Numbers = 251;
    const QByteArray kind = line.mid(2, 2), fields = line.mid(4);
    const auto key = fieldOf(line, 4, 2, 16), force = fieldOf(line, 6, 4, 16), time = fieldOf(line, 10, 6, 16),
               number = fieldOf(line, 16, 2, 16);
    // Keys count only while this piano is the one that is heard, and one unreadable field drops
    // the line.
    if (!resync.isCanSendPianoMessg || !key || !force || !time || !number || *key < 1 || *key > KeyRelay::Pedal)
        return;
    if (kind == "DF") {
        int &last = resync.oldXuhao;
        // Numbers start over after 250, so a smaller number is lifted by 251 before comparing: 0
        // after 250 becomes 251, which is the expected step of one.
        const int present = last != PianoResync::NoLine && *number < last ? *number + Numbers : *number;
        // A gap or a repeated number is logged and the key still goes on. After begin there is no
        // last number, so the first line is not judged.
        if (last != PianoResync::NoLine && present - last != 1)
            logLine("上发序号异常当前", present, "老", last);
        last = *number;
        logLine("收到钢琴数据 上面时间", ToolBox::YCTool::BeiJingTime, "下面时间", *time);
        logLine("上发序号", *number, "上发总个数", num456 + 1);
        logLine("电钢数据测试：键位：", *key, "力度", *force, "时间", *time);
    } else if (kind == "DB") {
        // Set here as well as below, because an answer that is not waited for returns early but
        // still shows that the piano is active.
        resync.againCalibrationTime = 0;
        logLine("电钢数据测试查询返回：键位：", *key, "力度", *force, "时间", *time);
        const auto asked = std::ranges::find(DBArray, *number, &ApplyBuFaData::BufaIndex);
        if (asked == DBArray.end())
            return;
        // Taken off the list before the key is passed on, so that ApplyBufa stops asking for it.
        DBArray.erase(asked);
        logLine("上发序号补", *number, "上发总个数", num456 + 1);
        logLine(timeOfDay(), "电钢数据测试查询补发：FADF", fields, "|");
    } else {
        return;
    }
    resync.againCalibrationTime = 0;
    // Both kinds leave as "FADF", so a key that was sent again looks like any other. The fields
    // still end with "FCFD", which makes 22 characters and the bar.
    PianoMessgeSum += "FADF" + fields + '|';
    ++num456;
}

// Asks again every 80 ms for the lines that may be asked for more than once.
void BLE_messge_Manger_Ble::ApplyBufa(double dt)
{
    // This runs on below zero while the list is empty, so the first query after a pause goes out
    // without waiting.
    m_untilQuery -= dt;
    if (DBArray.isEmpty() || m_untilQuery > 0)
        return;
    m_untilQuery = 0.08;
    QStringList numbers;
    for (const auto &line : DBArray)
        numbers += ToolBox::ToolImage::intToSring_fixedlength(line.BufaIndex, 3);
    const QString query = "CX" + numbers.join(u',') + "XH\r\n";
    OlderPianoLink::loaclGame().sendString(query);
    logLine(timeOfDay(), "电钢数据测试查询命令", query);
    // Lines with a BufaNum of 0 are asked for once. The others stay listed and are named in each
    // query until a DB line answers them.
    DBArray.removeIf([](const ApplyBuFaData &line) { return line.BufaNum == 0; });
}

bool BLE_messge_Manger_Ble::step(double dt)
{
    constexpr int LongestLine = 100;                              // the rest of a longer one is not looked at
    if (!Scenes::get().loaded().endsWith(StaticField::MainScene)) // the handler of a game reads the text
        return false;
    ApplyBufa(dt);
    auto &piano = OlderPianoLink::loaclGame();
    if (const QByteArray text = piano.GetDateString1(); !text.isEmpty()) {
        piano.GetDateString(); // the same keys
        exceptionDateString1 += text;
        logLine("exceptionDateString字符串", exceptionDateString1);
        auto lines = exceptionDateString1.split('\n');
        // The last piece has no line feed yet and waits for more text; it is empty when the text
        // ended with one. The cut keeps the buffer from growing when no line feed comes.
        exceptionDateString1 = lines.takeLast().left(LongestLine);
        for (const auto &line : lines)
            if (line.size() >= 2)
                take(line);
    }
    if (!PianoMessgeSum.isEmpty()) {
        // An item and its bar take 23 characters, so 46 characters count as two keys.
        num789 += int(PianoMessgeSum.size()) / (KeyRelay::ItemLength + 1);
        logLine("上发序号发送", ++SendIndex, "上发总个数", num456, "发送总", num789);
        // The buffer is emptied before the listeners run, so the next frame starts with new keys.
        keysCollected(std::exchange(PianoMessgeSum, {}));
    }
    return !DBArray.isEmpty();
}
