#include "older/staffplay/BLE_messge_Manger.h"

#include "base/Guarded.h"
#include "engine/FrameClock.h"
#include "older/link/LineFields.h"
#include "older/link/OlderPianoLink.h"
#include "practice/score/PianoTool.h"
#include "webapi/ToolImage.h"
#include "webapi/YCTool.h"

using ToolBox::YCTool;

static const SceneHandler<BLE_messge_Manger> staffHandler{UIManger::SceneName};

void BLE_messge_Manger::Awake()
{
    OlderHandler::Awake();
    if (!sent.hasSubscribers())
        return;
    guarded("light colours", [this] { m_lights.GetLight(); });
    keep(UIManger::olderCommand.subscribe([this](auto command) { onCommand(command); }));
    keep(KeyInput::sendLight.subscribe([this](int key, bool isOn) { onLight(key, isOn); }));
    keep(PlaySettings::lightCommand.subscribe([this](auto text) { SendBytes(QByteArray(text.data(), text.size())); }));
    SendBytes("LD+B+RX");
    SendBytes(Game4Configure::oldSetProperty.lightType == 1 ? "LD+B+OF" : "LD+B+ON"); // the screen said so too early
}

void BLE_messge_Manger::FixedUpdate()
{
    if (const QByteArray text = m_lights.sendLightToBle(); !text.isEmpty())
        SendBytes(text);
}

bool BLE_messge_Manger::step(double dt)
{
    OlderPianoLink &piano = OlderPianoLink::loaclGame();
    if (!sendSumByte.isEmpty() && (sendSunByteTime += dt) >= 0.3)
        sendRecords();
    if (piano.CjONOFFIsSameWithYJ)
        repeatUnanswered(dt);
    if (m_songDelaySeconds > 0 && (m_songDelaySeconds -= dt) <= 0)
        isSendZdPlayData = true;
    if (isSendZdPlayData && piano.pianostate == 1)
        sendChords();

    exceptionDateString += piano.GetDateString();
    exceptionDateString1 += piano.GetDateString1();
    parse(exceptionDateString, true);
    parse(exceptionDateString1, false);

    return isSendZdPlayData || m_songDelaySeconds > 0 || !m_lights.LDString.isEmpty() || !sendSumByte.isEmpty()
           || !YJStringList.isEmpty() || !oldData.isEmpty() || !yCOldDataPackgeList.isEmpty()
           || std::ranges::any_of(YJneedGetXuhao, &YJneedGetMessge::xuhao);
}

void BLE_messge_Manger::repeatUnanswered(double dt)
{
    for (const QByteArray &text : std::exchange(YJStringList, {}))
        SendBytes(text);
    if (!oldData.isEmpty() && (m_sinceOldData += dt) >= 0.1) {
        m_sinceOldData = 0;
        SendBytes(oldData);
    }
    for (YCOldDataPackge &record : yCOldDataPackgeList)
        record.time += dt;
    yCOldDataPackgeList.removeIf([this](const YCOldDataPackge &record) {
        if (record.time >= 0.5)
            addRecord(record.data);
        return record.time >= 0.5;
    });
    for (YJneedGetMessge &place : YJneedGetXuhao) {
        if (place.xuhao == 0 || (place.time += dt) < 1)
            continue;
        place.time = 0;
        logLine("这是传输的补发数据", QByteArray::number(place.xuhao));
        if (sendChord(place.xuhao) == 0 || ++place.sum == 4)
            place = {};
    }
}

// What the screen does.

void BLE_messge_Manger::onCommand(UIManger::OlderCommand command)
{
    switch (command) {
    case UIManger::OlderCommand::Start: onStart(*UIManger::LocalObject); break;
    case UIManger::OlderCommand::ResetAutoPlay: zdPlayReset(); break;
    case UIManger::OlderCommand::Pause:
        SendBytes("PTPORT");
        zdPlayReset();
        break;
    case UIManger::OlderCommand::LightsOff: SendBytes("LD+TC");
    }
}

void BLE_messge_Manger::onStart(const UIManger &ui)
{
    for (int key : std::exchange(m_pausedLights, {}))
        onLight(key, true);
    m_song = OlderSong(ui.run(), ui.findChild<KeyCalibration *>()->forceInputs());
    if (!ui.isZdPlay() || Game4Configure::oldSetProperty.SoundType != 1)
        return;
    zdPlayReset();
    m_songDelaySeconds = 0.2;
    wake();
}

void BLE_messge_Manger::onLight(int key, bool isOn)
{
    if (UIManger::LocalObject->isStop()) {
        isOn ? void(m_pausedLights.insert(key)) : void(m_pausedLights.erase(key));
        return;
    }
    const QColor &light = ToolBox::PianoTool::isBlack(key) ? m_lights.blackLight : m_lights.whiteLight;
    m_lights.sendLight(key, isOn ? light : m_lights.BGLight);
    wake();
}

// The song, chord by chord.

void BLE_messge_Manger::zdPlayReset()
{
    isSendZdPlayData = false;
    m_songDelaySeconds = nowSendZDNUm = nowPlayZdNum = 0;
    YJneedGetXuhao = {};
    SendBytes("ZD" + QByteArray(76, '0') + "ZY");
}

int BLE_messge_Manger::sendChord(int number)
{
    const QByteArrayList texts = m_song.textsOf(m_song.zdPlayFirstNum + number - 1);
    for (const QByteArray &text : texts)
        SendBytes(text);
    return int(texts.size());
}

void BLE_messge_Manger::sendChords()
{
    constexpr int MostAhead = 240, PlacesAtOnce = 5;
    if (nowSendZDNUm - nowPlayZdNum > MostAhead || std::ranges::count(YJneedGetXuhao, 0, &YJneedGetMessge::xuhao) < PlacesAtOnce)
        return;
    for (int i = 0; i < PlacesAtOnce; ++i) {
        const int texts = sendChord(nowSendZDNUm + 1);
        if (texts == 0) {
            isSendZdPlayData = false;
            return logLine("发送结束");
        }
        logLine("这是发送的位置", QByteArray::number(++nowSendZDNUm));
        *std::ranges::find(YJneedGetXuhao, 0,
                           &YJneedGetMessge::xuhao) = {.xuhao = nowSendZDNUm, .DIsNeedGet = true, .CIsNeedGet = texts == 2};
    }
}

void BLE_messge_Manger::freePlace(YJneedGetMessge &place)
{
    logLine("已存入", QByteArray::number(m_song.zdPlayFirstNum + place.xuhao));
    place = {};
}

void BLE_messge_Manger::zdSendDataNum(bool isFirstText, int number)
{
    for (YJneedGetMessge &place : YJneedGetXuhao) {
        if (place.xuhao == 0 || place.xuhao != number)
            continue;
        (isFirstText ? place.DIsNeedGet : place.CIsNeedGet) = false;
        if (!place.DIsNeedGet && !place.CIsNeedGet)
            freePlace(place);
    }
}

void BLE_messge_Manger::dealZDdata(int position)
{
    logLine("远程现在弹奏的位置:", QByteArray::number(position).rightJustified(4, '0'));
    if (position == 0) {
        nowPlayZdNum = 0;
        return;
    }
    if (position - std::exchange(YijianPlayOldData, position) != 1)
        return;
    nowPlayZdNum = position;
    logLine("现在弹奏的位置：", QByteArray::number(position));
    for (YJneedGetMessge &place : YJneedGetXuhao)
        if (place.xuhao != 0 && place.xuhao < position)
            freePlace(place);
    UIManger *ui = UIManger::LocalObject;
    const std::optional<double> time = m_song.timeOf(m_song.zdPlayFirstNum + position - 1);
    if (ui && time && ui->phase() == UIManger::Running)
        ui->playhead().keepUpWith(*time, FrameClock::get().realNow());
}

// What the piano says.

struct BLE_messge_Manger::Token {
    QByteArrayView head;
    int length;
    QByteArrayView tail;
    void (*take)(BLE_messge_Manger &, QByteArrayView text); ///< the text goes on after the token
};

// Where two heads begin alike, the longer is first. The numbers have 4 digits. "PR" and "PT" don't wait for their "OK": a
// command whose answer was cut in two is repeated and answered again.
const BLE_messge_Manger::Token BLE_messge_Manger::Tokens[] = {
    {"FA", 22, "FCFD", [](auto &me, auto text) { me.onKeyFrame(text.first(22)); }},
    {"ZR", 8, "ZY",
     [](auto &me, auto text) {
         if (const auto position = fieldOf(text, 2, 4))
             me.dealZDdata(*position);
     }},
    {"ZD", 8, "ZY", [](auto &me, auto text) { me.zdSendDataNum(true, fieldOf(text, 2, 4).value_or(0)); }},
    {"ZC", 8, "ZY", [](auto &me, auto text) { me.zdSendDataNum(false, fieldOf(text, 2, 4).value_or(0)); }},
    {"JZ", 8, "", [](auto &, auto) {}},
    {"LJTIME=", 13, "",
     [](auto &, auto text) {
         logLine("联机时间轴：下面：",
                 text.sliced(7, 6).toByteArray() + "上面：" + QByteArray::number(int(YCTool::BeiJingTime) % 1000000));
     }},
    {"LJ", 8, "ZY", [](auto &me, auto text) { me.LjSendDataNum(fieldOf(text, 2, 4).value_or(-1)); }},
    {"XGTIMOKXY", 9, "",
     [](auto &, auto) {
         YCTool::isGetBeijingtime = 3;
         logLine("下面时间轴已经校准");
     }},
    {"linkok", 6, "", [](auto &, auto) { OlderPianoLink::loaclGame().linkAccepted(); }},
    {"CJOK", 4, "", [](auto &, auto) { OlderPianoLink::loaclGame().CjONOFFIsSameWithYJ = true; }},
    {"PR", 2, "", [](auto &me, auto text) { me.onAcknowledged(text); }},
    {"PT", 2, "", [](auto &me, auto text) { me.onAcknowledged(text); }},
};

void BLE_messge_Manger::parse(QByteArray &text, bool isKeys)
{
    const Token *end = isKeys ? Tokens + 1 : std::end(Tokens);
    QByteArrayView rest = text;
    while (rest.size() >= 2) {
        const auto token = std::find_if(Tokens, end, [&](const Token &token) {
            return rest.startsWith(token.head.first(std::min(token.head.size(), rest.size())));
        });
        const bool isKnown = token != end;
        if (isKnown && rest.size() < token->length)
            break; // its end is still to come
        const bool isWhole = isKnown && rest.first(token->length).endsWith(token->tail);
        if (isWhole)
            guarded("piano's text", [&] { token->take(*this, rest); });
        rest = rest.sliced(isWhole ? token->length : 1);
    }
    text = rest.toByteArray();
}

void BLE_messge_Manger::onKeyFrame(QByteArrayView frame)
{
    UIManger *ui = UIManger::LocalObject;
    if (!ui || ui->isZdPlay())
        return;
    ui->onKeyPressed();
    const auto key = fieldOf(frame, 4, 2, 16), power = fieldOf(frame, 6, 4, 16);
    const auto timeMs = fieldOf(frame, 10, 6, 16);
    if (ui->isStop() || !frame.startsWith("FADF") || !key || !power || !timeMs)
        return;
    KeyClock &clock = ui->playhead().keyClock;
    if (!std::exchange(m_hasKeyClock, true))
        clock.reset();
    clock.observe(*timeMs, FrameClock::get().realNow());
    ui->playhead().KeyDGDeal(*key, *power, *timeMs);
}

void BLE_messge_Manger::onAcknowledged(QByteArrayView text)
{
    if (oldData.isEmpty() || !text.sliced(2).startsWith("OK") || !oldData.startsWith(text.first(2)))
        return;
    oldData.clear();
    if (text.startsWith("PR") && UIManger::LocalObject)
        UIManger::LocalObject->stopClick1(true);
}

void BLE_messge_Manger::LjSendDataNum(int index)
{
    const auto record = std::ranges::find(yCOldDataPackgeList, index, &YCOldDataPackge::Index);
    if (record == yCOldDataPackgeList.end())
        return;
    yCOldDataPackgeList.erase(record);
    logLine("联机", QByteArray::number(index) + "已存入");
}

// The keys of somebody who plays from afar.

void BLE_messge_Manger::LJSend(QByteArray data)
{
    constexpr int Room = 84, MostTexts = 10;
    for (int i = 0; i < MostTexts && !data.isEmpty(); ++i, data.remove(0, Room)) {
        const QByteArray text = data.left(Room).leftJustified(Room, '0');
        SendBytes("LJ" + text + "ZY");
        logLine("这是联机弹奏发送给蓝牙的指令：", text);
    }
}

QByteArray BLE_messge_Manger::LjKeyToString(int key, int power)
{
    using ToolBox::ToolImage;
    return (ToolImage::intToSring_fixedlength(key, 2) + ToolImage::intToSring_fixedlength(power, 5)).toLatin1();
}

void BLE_messge_Manger::YCKeyDown(int keyCode, int timeMs)
{
    logLine("远程数据类型按下");
    if (keyCode >= 1 && keyCode <= int(yCNoteAbutteArray.size()))
        yCNoteAbutteArray[keyCode - 1] = {++YCIndex, timeMs + 1};
}

void BLE_messge_Manger::YCKeyPower(int keyCode, int power)
{
    logLine("远程数据类型力度处理");
    if (keyCode < 1 || keyCode > int(yCNoteAbutteArray.size()))
        return;
    const YCNoteAbutte &note = yCNoteAbutteArray[keyCode - 1];
    const int inverted = 500 - int(ToolBox::PianoTool::speedToPower(float(power), 0));
    addRecord(lJSendDataToByte(note.index, note.timeMs + 1, keyCode, std::clamp(inverted, 1, 499)));
    logLine("联机按下");
}

void BLE_messge_Manger::YCKeyUp(int keyCode, int time, bool IsDG)
{
    logLine("远程数据类型松开");
    if (keyCode < 1 || keyCode > int(yCNoteAbutteArray.size()))
        return;
    YCNoteAbutte &note = yCNoteAbutteArray[keyCode - 1];
    note.timeMs = IsDG ? time + 1 : note.timeMs + time / 10;
    addRecord(lJSendDataToByte(++YCIndex, note.timeMs + 1, keyCode, 0));
    logLine("联机松开");
}

QByteArray BLE_messge_Manger::lJSendDataToByte(int index, int timeMs, int keyCode, int power)
{
    QByteArray record("LJ");
    const auto append = [&](int value, int bytes) {
        while (bytes-- > 0)
            record += char(value >> (8 * bytes));
    };
    append(index % 10000, 2);
    append(timeMs, 3);
    append(keyCode, 1);
    append(power, 3);
    return record + "ZY\r\n";
}

void BLE_messge_Manger::addRecord(const QByteArray &record)
{
    constexpr int FullBytes = 200;
    sendSumByte += record;
    if (sendSumByte.size() >= FullBytes)
        sendRecords();
    wake();
}

void BLE_messge_Manger::sendRecords()
{
    SendBytes(std::exchange(sendSumByte, {}));
    sendSunByteTime = 0;
    logLine("LJ数据已发送");
}
