#pragma once
#include "device/PagePrompt.h"
#include "device/wifi/WIFI.h"
#include "engine/SceneScript.h"
#include "piano/Models.h"

/// The page that puts a piano on the home Wi-Fi. First it reads the network that the phone is on; then the user joins
/// the piano's own access point, and the page sends that network's name and password there.
class PianoNetzwerkeinstellungen : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(Step step READ step NOTIFY stepChanged)
    Q_PROPERTY(bool reading READ isReading NOTIFY networksChanged)
    // The home network; the trouble is a text for the user, or empty.
    Q_PROPERTY(QString wifiName READ WifiName NOTIFY networksChanged)
    Q_PROPERTY(QString wifiMac READ WifiMAC NOTIFY networksChanged)
    Q_PROPERTY(QString wifiTrouble READ wifiTrouble NOTIFY networksChanged)
    // The network in the piano step
    Q_PROPERTY(QString wifiName1 READ WifiName1 NOTIFY networksChanged)
    Q_PROPERTY(QString wifiMac1 READ WifiMAC1 NOTIFY networksChanged)
    Q_PROPERTY(QString wifiTrouble1 READ wifiTrouble1 NOTIFY networksChanged)
    Q_PROPERTY(QString password MEMBER m_password NOTIFY passwordChanged)
    Q_PROPERTY(PagePrompt *prompt READ prompt CONSTANT)
public:
    using QKPiano = QK::Piano::Communication::Models::QKPiano;
    static constexpr const char *PageName = "PianoNetzwerkeinstellungen";
    enum Step { Home, AtPiano, Linking, Linked, Sending };
    Q_ENUM(Step)

    /// Where a piano waits behind its access point.
    static inline QKPiano yPiano;
    /// From the settings: "IP" or "IP:PORT", empty for the address of every new piano. Throws for another text.
    static void setPianoAddress(const QString &address);

    Step step() const { return m_step; }
    PagePrompt *prompt() { return &m_prompt; }
    bool isReading() const { return m_reading; }
    QString WifiName() const { return QString::fromUtf8(m_home.ssid); }
    QString WifiMAC() const { return m_home.bssid; }
    QString wifiTrouble() const;
    QString WifiName1() const { return QString::fromUtf8(m_present.ssid); }
    QString WifiMAC1() const { return m_present.bssid; }
    QString wifiTrouble1() const;

    /// Read the home network, and the network in the piano step.
    Q_INVOKABLE void OnReacquire() { read(QKLibrary::WIFI::AtHome); }
    Q_INVOKABLE void OnReacquire1() { read(QKLibrary::WIFI::AtPiano); }
    Q_INVOKABLE void OnOpenPiano();
    /// Connects to the piano.
    Q_INVOKABLE void Onlianjiedaogangqing();
    /// Sends the home network.
    Q_INVOKABLE void OnPeiWang();
    Q_INVOKABLE void OntishikuangSure() { m_prompt.hide(); }
    /// Leaves the piano step, and drops whatever link is open.
    Q_INVOKABLE void OnCloesPiano();
    Q_INVOKABLE void Oncloes();
    Q_INVOKABLE void back() { m_step == Home ? Oncloes() : OnCloesPiano(); }

    void Awake() override;
    void onDestroy() override;

signals:
    void stepChanged();
    void networksChanged();
    void passwordChanged();

private:
    void read(QKLibrary::WIFI::Place place);
    void Onjieshou(const QKPiano &piano);
    void ONpeiwang();
    void onLinkEnded();
    Routine awaitAnswer();
    void setStep(Step step);

    Step m_step = Home;
    QKLibrary::WifiReading m_home, m_present;
    QString m_password;
    PagePrompt m_prompt{this};
    bool m_reading = false, m_confirmed = false;
    Routine::Handle m_waiting;
    unsigned m_connection = 0; // the gateway's number for the link to yPiano
};
