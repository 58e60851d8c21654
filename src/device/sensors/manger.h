#pragma once
#include "device/sensors/ConsoleReply.h"
#include "device/sensors/SensorTool.h"
#include "engine/RecordList.h"
#include "webapi/Json.h"

/// The console for calibrating the key sensors by hand: one press, one command, and no waiting for echoes.
class manger : public SensorTool {
    Q_OBJECT
    QML_NAMED_ELEMENT(SensorConsole)
    Q_PROPERTY(QAbstractItemModel *keys READ keys CONSTANT)
    Q_PROPERTY(int nowkey MEMBER nowkey NOTIFY nowkeyChanged)
    Q_PROPERTY(State state MEMBER m_state NOTIFY stateChanged)
    Q_PROPERTY(QString readShow MEMBER readShow NOTIFY readShowChanged) // the message line
    Q_PROPERTY(int date MEMBER date NOTIFY dateChanged)                 // the last number received; 0: none
public:
    static constexpr const char *SceneName = "SensorConsole";
    enum State { Idle, Calibrating, KeySelected };
    Q_ENUM(State)

    explicit manger(QObject *parent = nullptr);

    Q_INVOKABLE void keyClick(int keyNum);
    /// Enters the calibration mode.
    Q_INVOKABLE void statrJZ() { sendData("JZ+SET"); }
    /// Reads the current key; only in the state Calibrating.
    Q_INVOKABLE void readJZ();
    /// Selects the current key on the board.
    Q_INVOKABLE void goJZ();
    Q_INVOKABLE void JZA() { sendData("JZ+A"); }
    Q_INVOKABLE void JZB() { sendData("JZ+B"); }
    /// The selected key is finished.
    Q_INVOKABLE void AJZOver();
    /// Sets the sensitivity of end "A" or "B" of the current key; only in the state Calibrating.
    Q_INVOKABLE void JZM(const QString &duankouNum, const QString &limingNum);
    /// Leaves the calibration mode.
    Q_INVOKABLE void retrun();
    // Both end the script, which sends the closing commands.
    Q_INVOKABLE void back() { leaveScene(); }
    Q_INVOKABLE static void quit();

    QAbstractItemModel *keys() { return &m_keys; }

    void Start() override { startLink(); }
    void onDestroy() override;

signals:
    void nowkeyChanged();
    void stateChanged();
    void readShowChanged();
    void dateChanged();

private:
    /// A key's button; a text is empty until the board has told it.
    struct buttomSp {
        int keyNum = 0;
        QString valueA, sensitivityA, valueB, sensitivityB;
        QK_FIELDS(keyNum, valueA, sensitivityA, valueB, sensitivityB)
    };
    void sendData(const QString &text) { link()->sendData(text.toLatin1()); }
    void take(const sensors::ConsoleReply &reply);
    void setState(State state);

    RecordList<buttomSp> m_keys;
    sensors::LineReader m_lines;
    sensors::AskedKeys m_reads, m_calibrations;
    int nowkey = 1, date = 0;
    int m_lastRead = 0, m_lastSelected = 0; // keys; 0: none yet
    State m_state = Idle;
    QString readShow;
};
