#pragma once
#include "base/Event.h"
#include "engine/SceneScript.h"
#include "webapi/Records.h"

class PasswordReset;
class Registration;
class SceneLoad;

/// The login scene "Load": agreement gate, automatic and manual login, and the way to its two other forms. Its statics
/// are the signed-in user, for everybody. Main thread.
class SeverLoad : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_MOC_INCLUDE("account/login/PasswordReset.h")
    Q_MOC_INCLUDE("account/login/Registration.h")
    // What the user types and ticks
    Q_PROPERTY(QString loginTelephone MEMBER m_loginTelephone NOTIFY typed)
    Q_PROPERTY(QString loginPassword MEMBER m_loginPassword NOTIFY typed)
    Q_PROPERTY(bool loginAgreed MEMBER m_loginAgreed NOTIFY typed)
    // What the screen shows
    Q_PROPERTY(bool APPSever READ isGateShown NOTIFY changed)
    Q_PROPERTY(bool zidong READ isCovered NOTIFY changed)
    Q_PROPERTY(bool loggingIn READ isLoggingIn NOTIFY changed)
    Q_PROPERTY(bool remembersUser READ remembersUser NOTIFY changed) // a kept token may still be good
    Q_PROPERTY(double loadSlider READ loadSlider NOTIFY loadSliderChanged)
    Q_PROPERTY(Tab tab READ tab NOTIFY tabChanged)
    Q_PROPERTY(Registration *registration READ registration CONSTANT)
    Q_PROPERTY(PasswordReset *passwordReset READ passwordReset CONSTANT)
public:
    enum Tab { LoginTab, RegisterTab };
    Q_ENUM(Tab)

    using User = QK::WebAPI::Client::User;

    static inline User PianoUser;
    /// The user's folder: data folder + "/" + telephone; empty before a login.
    static inline QString LocalAllPaths;
    /// A new account has just registered: the home screen starts its guide and lowers this.
    static inline bool isGuid = false;
    static inline QString LoginName, LoginHead;

    /// The user has changed (log-in, switch, log-out): every per-user path, list, cache and session starts anew.
    /// Raised after the statics above, and every UserStatic, have their new values.
    static inline base::Event<> userChanged;
    /// The one way to change the user. Sets the statics, makes the folder, tells everybody.
    static void setUser(const User &user);
    /// At log-out, after the old scene is gone: an empty user, no folder, no token.
    static void clearUser();
    /// The way out for every screen: forgets the login and goes back to the login scene; clearUser() comes in between.
    static SceneLoad *logOut();

    static constexpr const char *SceneName = "Load";
    static constexpr double Patience = 10; // seconds for a web call that the user waits for

    SeverLoad();
    void Start() override;

    // Agreement gate
    Q_INVOKABLE void OnSureButton();
    Q_INVOKABLE void OnDisagreeButton();
    // The forms
    Q_INVOKABLE void OnLoadClick() { showTab(LoginTab); }
    Q_INVOKABLE void OnRegisterClick();
    Q_INVOKABLE void OnForGetClick();
    /// Logs in.
    Q_INVOKABLE void OnLoadingClick();
    /// Logs in with the token of the last time.
    Q_INVOKABLE void logInAgain();

    static void HintShow(const QString &text);
    static void HintHide();

    bool isGateShown() const { return m_gate; }
    bool isCovered() const { return m_covered; }
    bool isLoggingIn() const { return m_loggingIn; }
    bool remembersUser() const { return !m_token.isEmpty(); }
    double loadSlider() const { return m_percent / 100.0; }
    Tab tab() const { return m_tab; }
    Registration *registration() const { return m_registration; }
    PasswordReset *passwordReset() const { return m_reset; }

signals:
    void typed();
    void changed();
    void tabChanged();
    void loadSliderChanged();

private:
    bool leaveForm();
    void showTab(Tab tab);
    void tokenIsUes();
    void enter(const User &user);
    void failLogin(const QString &why);
    Routine loadAsync(QString sceneName);
    void SetLoadingPercentage(int value);

    QString m_loginTelephone, m_loginPassword, m_token;
    bool m_loginAgreed = false;
    bool m_gate = false, m_covered = true, m_loggingIn = false;
    int m_percent = 0;
    Tab m_tab = LoginTab;
    Registration *m_registration;
    PasswordReset *m_reset;
};
