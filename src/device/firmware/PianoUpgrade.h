#pragma once
#include "device/PagePrompt.h"
#include "piano/Models.h"
#include "shell/Load.h"

/// The page that asks the server for a newer firmware and has the connected piano fetch it.
class PianoUpgrade : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(Stage stage READ stage NOTIFY stageChanged)
    Q_PROPERTY(QString versionNo READ VersionNo NOTIFY stageChanged)
    Q_PROPERTY(PagePrompt *prompt READ prompt CONSTANT)
public:
    static constexpr const char *PageName = "PianoUpgrade";
    enum Stage { Unknown, Checking, UpToDate, Offered, Upgrading, Upgraded };
    Q_ENUM(Stage)

    PianoUpgrade();
    Stage stage() const { return m_stage; }
    PagePrompt *prompt() { return &m_prompt; }
    /// The piano's version as major * 256 + minor; empty without a piano.
    QString VersionNo() const;

    /// Checks now; checks in a second.
    void FirmwareUpgradeDetection();
    Q_INVOKABLE void OnCheckForUpdates();
    Q_INVOKABLE void OnHardwareUpgrade();
    Q_INVOKABLE void OntishikuangSure() { m_prompt.hide(); }
    Q_INVOKABLE void Oncloes();

    void Awake() override;

signals:
    void stageChanged();

private:
    using QKPiano = QK::Piano::Communication::Models::QKPiano;
    using Firmware = QK::WebAPI::Client::Firmware;

    void onChecked(bool well);
    /// Sends the command. The result is why it didn't go out, or empty.
    QString FirmwareUpgradeClick();
    void OnHardwareUp();
    Routine awaitConfirmation();
    void onLinkEnded();
    void setStage(Stage stage);

    Stage m_stage = Unknown;
    std::optional<QKPiano> m_piano; // the one that the last check was for
    Firmware m_newest;
    Load<Firmware> m_check{this};
    unsigned m_connection = 0; // the gateway's number for the link over which the command went; 0 before that
    Routine::Handle m_confirmationWait;
    PagePrompt m_prompt{this};
};
