#pragma once
#include "device/PagePrompt.h"
#include "device/PianoHandle.h"
#include "device/forces/ForceTest.h"
#include "engine/RecordList.h"
#include "engine/SceneScript.h"
#include "webapi/Records.h"

/// The button of one key.
struct PowerJZkeyManger {
    int keyNum = 0, power = 0;
    bool black = false, unsaved = false;
    QK_FIELDS(keyNum, power, black, unsaved)
};

/// The scene in which the least force that sounds each key is found by ear, and stored in the piano.
class powerJZ : public SceneScript {
    Q_OBJECT
    QML_NAMED_ELEMENT(PowerJZ)
    Q_PROPERTY(QAbstractItemModel *keys READ keys CONSTANT) // from key 88 down
    Q_PROPERTY(PagePrompt *prompt READ prompt CONSTANT)
    Q_PROPERTY(Link link READ link NOTIFY linkChanged)
    Q_PROPERTY(bool saving MEMBER m_saving NOTIFY savingChanged)
    Q_PROPERTY(bool asksToLeave MEMBER m_asksToLeave NOTIFY asksToLeaveChanged) // forces would be lost
    Q_PROPERTY(int nowKey READ NowKey NOTIFY testChanged)
    Q_PROPERTY(int shownPower READ shownPower NOTIFY testChanged)
    Q_PROPERTY(int isZDAdd READ isZDAdd NOTIFY testChanged)
    Q_PROPERTY(int pw READ pw NOTIFY testChanged)
    Q_PROPERTY(bool isAllKeyPlayIng READ isAllKeyPlayIng NOTIFY testChanged)
public:
    static constexpr const char *SceneName = "powerJZ";
    static inline bool IsReturnScreenFaderInpowerJZ = false; ///< "powerJZ" wants to be left
    /// Ready: the forces of the connected piano have been read. Only then can they be saved.
    enum Link { NoPiano, Reading, Failed, Ready };
    Q_ENUM(Link)

    QAbstractItemModel *keys() { return &m_keys; }
    PagePrompt *prompt() { return &m_prompt; }
    Link link() const { return m_link; }
    int NowKey() const { return m_test.NowKey(); }
    int shownPower() const { return m_test.shownPower(); }
    int isZDAdd() const { return m_test.isZDAdd; }
    int pw() const { return m_test.pw; }
    bool isAllKeyPlayIng() const { return m_test.isAllKeyPlayIng(); }

    /// Asks the piano for its forces and for direct play.
    Q_INVOKABLE void readPiano();
    /// Starts the test of this key, or ends it.
    Q_INVOKABLE void keyClick(int keyNum);
    /// The key has been heard.
    Q_INVOKABLE void getSound();
    /// Ends whatever test runs.
    void noSound();
    Q_INVOKABLE void AddpowerClick(int step);
    Q_INVOKABLE void isZDAddClick(int direction);
    Q_INVOKABLE void AllKeyPlayClick();
    /// Saves into the piano; no server has a part in it.
    Q_INVOKABLE void IsSendDataToSever();
    // The end of an edit of the run's interval and force. The result is what the field shows from now on.
    Q_INVOKABLE QString Oninputtime(const QString &text);
    Q_INVOKABLE QString OninputPW(const QString &text);
    Q_INVOKABLE void OnmistakeMessgeBox() { m_prompt.hide(); }
    /// Leaves, or first asks.
    Q_INVOKABLE void retrunClick();
    /// The answer.
    Q_INVOKABLE void leaveUnsaved(bool leaves);

    void Awake() override;
    void Start() override { readPiano(); }
    void Update(double dt) override;
    void onDestroy() override;

signals:
    void linkChanged();
    void savingChanged();
    void asksToLeaveChanged();
    void testChanged();

private:
    void BaseDynamicsGetOK(const std::vector<uint8_t> &bytes);
    void BaseDynamicsSetOK();
    Routine awaitForces();
    Routine awaitSave();
    void onLost(PianoHandle::Loss why);
    void strike(int key, int force);
    bool refuseDuringRun();
    void askToLeave(bool asks);
    void leave();
    void showKeys();
    void setLink(Link link);
    void setSaving(bool saving);

    KeyForces m_forces;
    ForceTest m_test{m_forces, [this](int key, int force) { strike(key, force); }};
    RecordList<PowerJZkeyManger> m_keys;
    PagePrompt m_prompt{this};
    PianoHandle m_piano;
    Link m_link = Reading;
    std::array<uint8_t, 6> m_mac{};         // of the piano that m_forces belong to
    unsigned m_connection = 0;              // the gateway's number for the link over which they were asked for
    std::optional<KeyForces::Table> m_sent; // not yet confirmed
    Routine::Handle m_readWait, m_saveWait;
    bool m_saving = false, m_asksToLeave = false, m_leaving = false;
};
