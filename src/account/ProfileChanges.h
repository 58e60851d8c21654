#pragma once
#include "engine/SceneScript.h"
#include "webapi/Records.h"

#include <QPointer>

/// The one way to change the signed-in user's record or password. The server is asked first, and SeverLoad::PianoUser
/// changes only when it has accepted; what another device has changed meanwhile stays and comes with it. A service of the
/// main scene; main thread.
///
///     ProfileChanges::save(this, [name](auto &user) { user.NickName = name; }, [this](const auto &outcome) { ... });
///
/// Changes are sent one after the other and go on when their asker ends; `done` is then not called. Those that are
/// unanswered when the user changes are dropped, with their `done`.
class ProfileChanges : public SceneScript {
    Q_OBJECT
public:
    using BaseUser = QK::WebAPI::Client::BaseUser;
    struct Outcome {
        enum Kind { Saved, NoNetwork, Failed };
        Kind kind = Failed;
        QString reason = {}; ///< for the user; empty when saved
        explicit operator bool() const { return kind == Saved; }
    };
    /// What the messaging service shows of the user.
    struct MessagingProfile {
        QString nickName, faceUrl;
        bool friendsNeedConfirmation = true;
        QString selfSignature = "用户签名";
    };
    using Change = std::function<void(BaseUser &)>;
    using Done = std::function<void(const Outcome &)>;

    static constexpr const char *NoNetworkText = "网络异常";

    /// SeverLoad::PianoUser has new values.
    static inline base::Event<> changed;
    /// The nickname or the avatar has changed.
    static inline base::Event<const MessagingProfile &> messagingProfileChanged;
    /// The server has taken a new password: the account's telephone, and that password.
    static inline base::Event<const QString &, const QString &> passwordChanged;

    /// `done` comes at once when nothing can be sent.
    static void save(QObject *asker, Change change, Done done);
    static bool isSaving() { return s_instance && s_instance->m_unanswered > 0; }
    static void changePassword(QObject *asker, const QString &oldPassword, const QString &newPassword, Done done);
    /// Tells the user why a change was not saved.
    static void tellFailure(const Outcome &outcome);
    /// Asks the server for the user's record as it is now: whether the user has become a teacher, how much homework waits for
    /// one, what another device has changed. Nothing else tells the app before its next start.
    static void askForNews();

    ProfileChanges();
    ~ProfileChanges() override;

private:
    static void takeOver(const QK::WebAPI::Client::User &user);
    /// `send` runs off the main thread; `commit` follows when the server has accepted.
    static void ask(std::function<Outcome()> send, std::function<void()> commit, QPointer<QObject> asker, Done done);

    static inline ProfileChanges *s_instance = nullptr;
    int m_unanswered = 0;
};
