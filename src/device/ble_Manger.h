#pragma once
#include "engine/SceneScript.h"

/// The connection panel, the page "ble": pianos are searched for while it is open. It opens in every scene, so that a
/// piano that was lost in a game can be connected again there.
class ble_Manger : public SceneScript {
    Q_OBJECT
    QML_NAMED_ELEMENT(BleManger)
    Q_PROPERTY(bool help READ isHelpShown NOTIFY changed)
    Q_PROPERTY(bool deaf READ isDeaf NOTIFY changed)                   // the search couldn't start
    Q_PROPERTY(bool searchedLong MEMBER m_searchedLong NOTIFY changed) // a piano that is on would have been heard by now
    Q_PROPERTY(bool iswifi MEMBER iswifi NOTIFY changed)               // the first view, with the pianos, is shown
    Q_PROPERTY(bool bleIsOff MEMBER bleIsOff NOTIFY changed)
    Q_PROPERTY(QString bleNameShow READ bleNameShow NOTIFY changed)
    Q_PROPERTY(QString bleAddressShow READ bleAddressShow NOTIFY changed)
public:
    static inline ble_Manger *bleManger = nullptr;
    static inline bool bleBg_isShow = false;            ///< the panel is open
    static inline QString TextName, TextAddress, BADDR; ///< the Bluetooth LE device of the sensor tools
    QString OldBleAddress = "以前未连接过蓝牙";         ///< what "OldBleAddress.txt" holds

    Q_INVOKABLE static void open();
    Q_INVOKABLE static void close();
    Q_INVOKABLE static void bleBg_ShowButtom_Click() { bleBg_isShow ? close() : open(); }
    /// Searches again after a failure.
    Q_INVOKABLE void search();
    Q_INVOKABLE void OnBreakLink();
    Q_INVOKABLE void OnOpenHelp() { setHelp(true); }
    Q_INVOKABLE void OnCloesHelp() { setHelp(false); }

    // The second view, which leads to the scene "ble"
    Q_INVOKABLE void OnSocket();
    Q_INVOKABLE void OnShuaXin();
    /// Switches off: forgets the device. Only OnShuaXin() switches on again.
    Q_INVOKABLE void BleSwitchClick();
    /// Makes this the device of the sensor tools.
    static void choose(const QString &name, const QString &address);
    static void ScanOver();
    /// Lets go of the radio.
    static void OnBack();
    static QString BytesToString(const QByteArray &bytes) { return QString::fromLatin1(bytes.toHex().toUpper()); }
    static void creatMistakeMessgeBox(const QString &text);
    static QString bleNameShow() { return TextAddress.isEmpty() ? "请点击下方刷新按钮连接蓝牙" : TextName; }
    static QString bleAddressShow() { return TextAddress.isEmpty() ? "蓝牙名称：tavoro" : TextAddress; }

    bool isHelpShown() const { return m_help; }
    bool isDeaf() const { return m_deaf; }

    void Awake() override;
    void onDestroy() override;

signals:
    void changed();

private:
    static constexpr double SearchSeconds = 5;
    void setHelp(bool shown);
    void readOldAddress();
    bool m_searchedLong = false;
    bool m_help = false, m_deaf = false, iswifi = true, bleIsOff = false;
};
