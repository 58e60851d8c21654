#pragma once
#include "engine/SceneScript.h"
#include "webapi/Records.h"

/// The login scene "Load": agreement gate, automatic and manual login, registration, password reset.
/// Its statics are the current user, read by every other screen (main thread).
class SeverLoad : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
public:
    using User = QK::WebAPI::Client::User;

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
};
