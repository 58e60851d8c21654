#pragma once
#include "base/Event.h"
#include "engine/SceneScript.h"
#include "webapi/Records.h"

/// The login scene "Load": agreement gate, automatic and manual login, registration, password reset.
/// Its statics are the current user, read by every other screen (main thread).
class SeverLoad : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    // What the user types and ticks
    Q_PROPERTY(QString loginTelephone MEMBER loginTelephone NOTIFY changed)
    Q_PROPERTY(QString loginPassword MEMBER loginPassword NOTIFY changed)
    Q_PROPERTY(bool loginAgreed MEMBER loginAgreed NOTIFY changed)
    Q_PROPERTY(QString registerTelephone MEMBER registerTelephone NOTIFY changed)
    Q_PROPERTY(QString registerPassword MEMBER registerPassword NOTIFY changed)
    Q_PROPERTY(QString registerCode MEMBER registerCode NOTIFY changed)
    Q_PROPERTY(bool registerAgreed MEMBER registerAgreed NOTIFY changed)
    Q_PROPERTY(QString resetTelephone MEMBER resetTelephone NOTIFY changed)
    Q_PROPERTY(QString typedPictureCode MEMBER typedPictureCode NOTIFY changed)
    Q_PROPERTY(QString resetCode MEMBER resetCode NOTIFY changed)
    Q_PROPERTY(QString newPassword MEMBER newPassword NOTIFY changed)
    Q_PROPERTY(QString repeatedPassword MEMBER repeatedPassword NOTIFY changed)
    // What the screen shows
    Q_PROPERTY(bool APPSever READ isGateShown NOTIFY changed)
    Q_PROPERTY(bool zidong READ isCovered NOTIFY changed)
    Q_PROPERTY(double loadSlider READ loadSlider NOTIFY loadSliderChanged)
    Q_PROPERTY(QString prompt READ prompt NOTIFY changed)
    Q_PROPERTY(Tab tab READ shownTab NOTIFY changed)
    Q_PROPERTY(ResetStep resetStep READ shownResetStep NOTIFY changed)
    Q_PROPERTY(bool pictureCodeShown READ isPictureCodeShown NOTIFY changed)
    Q_PROPERTY(QString pictureCode READ shownPictureCode NOTIFY changed)
    Q_PROPERTY(QString codeTelephone READ telephoneOfCode NOTIFY changed)
    Q_PROPERTY(int TTime READ TTime NOTIFY changed)
    Q_PROPERTY(int ForGetTTime READ ForGetTTime NOTIFY changed)
    Q_PROPERTY(Work work READ currentWork NOTIFY changed)
public:
    using User = QK::WebAPI::Client::User;
    enum Tab { LoginTab, RegisterTab };
    Q_ENUM(Tab)
    enum ResetStep { NoReset, TelephoneStep, PasswordStep };
    Q_ENUM(ResetStep)
    /// The web call that is under way: its button is busy, the others wait.
    enum Work { Nothing, LoggingIn, AskingCode, Registering, AskingResetCode, Resetting };
    Q_ENUM(Work)

    static inline User PianoUser;
    /// The user's folder: data folder + "/" + telephone; empty before a login.
    static inline QString LocalAllPaths;
    /// A new account has just registered: the home screen starts its guide and lowers this.
    static inline bool isGuid = false;
    static inline QString LoginName, LoginHead;

    /// The user has changed (log-in, switch, log-out): every per-user path, list, cache and session starts anew.
    /// Raised on the main thread, after the statics above have their new values.
    static inline base::Event<> userChanged;
    /// The one way to change the user. Sets the statics, makes the folder, tells everybody.
    static void setUser(const User &user);
    /// At log-out, after the old scene is gone: an empty user, no folder, no token.
    static void clearUser();
    /// The way out for every screen: forgets the login and goes back to this scene; clearUser() comes in between.
    static void logOut();

    static constexpr const char *SceneName = "Load";
    static constexpr double Patience = 10; // seconds for a web call that the user waits for
    static constexpr const char *NoReplyText = "加载失败，请重试";
    static constexpr const char *NoNetworkText = "请检查网络是否连接";

    /// Whether a new password has characters that are not allowed.
    static bool hasRefusedCharacter(const QString &password);

    void Start() override;
    void Update(double dt) override;

    // Agreement gate
    Q_INVOKABLE void OnSureButton();
    Q_INVOKABLE void OnDisagreeButton();
    // Login
    Q_INVOKABLE void OnLoadClick();
    Q_INVOKABLE void OnLoadingClick();
    Q_INVOKABLE void HintHide();
    // Registration
    Q_INVOKABLE void OnRegisterClick();
    Q_INVOKABLE void OnNextRegisterClick();
    Q_INVOKABLE void OnFinishRegisterClick();
    // Password reset: telephone and picture code, then SMS code and the new password
    Q_INVOKABLE void OnForGetClick();
    Q_INVOKABLE void submitResetTelephone(); ///< goes on to whichever comes next: the picture code or the SMS code
    Q_INVOKABLE void OnForGetCodeClick();
    Q_INVOKABLE void OnRanderCodeClick();
    Q_INVOKABLE void OncolesReturns();
    Q_INVOKABLE void OnForGetNextClick();
    Q_INVOKABLE void OnForGetReturn();
    Q_INVOKABLE void OnForGetReturns();
    Q_INVOKABLE void OnForGetFinishClick();

    bool isGateShown() const { return gate; }
    bool isCovered() const { return covered; }
    double loadSlider() const { return percent / 100.0; }
    QString prompt() const { return hint; }
    Tab shownTab() const { return tab; }
    ResetStep shownResetStep() const { return resetStep; }
    bool isPictureCodeShown() const { return pictureCodeShown; }
    QString shownPictureCode() const { return pictureCode; }
    QString telephoneOfCode() const { return codeTelephone; }
    int TTime() const;
    int ForGetTTime() const;
    Work currentWork() const { return work; }

signals:
    void changed();
    void loadSliderChanged();

private:
    void tokenIsUes(const QString &token);
    void enter(const User &user);
    void failLogin(const QString &why);
    Routine loadAsync(QString sceneName);
    void SetLoadingPercentage(int value);
    void HintShow(const QString &text);
    bool isPictureCodeTyped() const;
    bool leaveWork();
    template <class Call, class Done> void ask(Work what, Call call, Done done);

    QString loginTelephone, loginPassword, registerTelephone, registerPassword, registerCode;
    QString resetTelephone, typedPictureCode, resetCode, newPassword, repeatedPassword;
    bool loginAgreed = false, registerAgreed = false;

    bool gate = false, covered = true, pictureCodeShown = false;
    int percent = 0;
    QString hint, pictureCode;
    QString codeTelephone; // to which the reset's SMS code went
    Tab tab = LoginTab;
    ResetStep resetStep = NoReset;
    Work work = Nothing;
    double codeWait = 0, resetWait = 0; // seconds until the next code may be asked for
};
