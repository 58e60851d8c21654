#pragma once
#include "base/Event.h"
#include "older/link/OlderHandler.h"
#include "older/staffplay/HintLights.h"
#include "older/staffplay/OlderSong.h"
#include "practice/staff/UIManger.h"

#include <array>
#include <set>

/// The staff screen's end of the older text link: takes the piano's keys and answers, lights its keys, and has it play the
/// song. What it says goes to `sent`, where nobody listens in the app; then it does not listen to the screen either.
class BLE_messge_Manger : public OlderHandler {
    Q_OBJECT
public:
    /// Each text for the piano. To be subscribed to before the screen opens.
    static inline base::Event<QByteArray> sent;

    void Awake() override;
    void FixedUpdate() override;

    void SendBytes(const QByteArray &data) { sent.raise(data); }
    /// Ends the sending of the song, and has the piano forget what it has of it.
    void zdPlayReset();

    // These wait until the piano reports its keys ("CJOK"). Nothing fills them yet; whoever does calls wake().
    struct YCOldDataPackge {
        QByteArray data;
        int Index = 0;
        double time = 0;
    };
    QByteArrayList YJStringList;                ///< texts that go out then
    QByteArray oldData;                         ///< a command that is repeated until the piano acknowledges it
    QList<YCOldDataPackge> yCOldDataPackgeList; ///< records that go out again unless it has them in half a second

    // The keys of somebody who plays from afar, as text or in records of 15 bytes. Nothing calls these yet.
    void LJSend(QByteArray data);
    /// A key for LJSend, 12 of which fill a text.
    static QByteArray LjKeyToString(int key, int power);
    void YCKeyDown(int keyCode, int timeMs);
    void YCKeyPower(int keyCode, int power);
    /// `time` is the key's, or (not IsDG) how long it was down, in tenths of a millisecond.
    void YCKeyUp(int keyCode, int time, bool IsDG);
    static QByteArray lJSendDataToByte(int index, int timeMs, int keyCode, int power);

protected:
    bool step(double dt) override;

private:
    struct Token;
    static const Token Tokens[];
    /// A chord that the piano has not confirmed.
    struct YJneedGetMessge {
        int xuhao = 0; ///< its number as the piano counts; 0: a free place
        double time = 0;
        int sum = 0; ///< how often it was sent again
        bool DIsNeedGet = false, CIsNeedGet = false;
    };

    void repeatUnanswered(double dt);
    void onCommand(UIManger::OlderCommand command);
    void onStart(const UIManger &ui);
    void onLight(int key, bool isOn);
    void parse(QByteArray &text, bool isKeys);
    void onKeyFrame(QByteArrayView frame);
    void zdSendDataNum(bool isFirstText, int number);
    void dealZDdata(int position);
    void onAcknowledged(QByteArrayView text);
    void LjSendDataNum(int index);
    int sendChord(int number);
    void sendChords();
    void freePlace(YJneedGetMessge &place);
    void addRecord(const QByteArray &record);
    void sendRecords();

    QByteArray exceptionDateString, exceptionDateString1; // of keys and of answers: what is not yet whole
    double m_sinceOldData = 0;
    bool m_hasKeyClock = false;

    HintLights m_lights;
    std::set<int> m_pausedLights; // due, and to be lit when the run goes on

    OlderSong m_song;
    double m_songDelaySeconds = 0;
    bool isSendZdPlayData = false;
    int nowSendZDNUm = 0, nowPlayZdNum = 0, YijianPlayOldData = 0;
    std::array<YJneedGetMessge, 10> YJneedGetXuhao;

    struct YCNoteAbutte {
        int index = 0, timeMs = 0;
    };
    std::array<YCNoteAbutte, 89> yCNoteAbutteArray; // by key
    int YCIndex = 0;
    QByteArray sendSumByte; // records that go out together
    double sendSunByteTime = 0;
};
