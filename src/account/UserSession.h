#pragma once
#include "base/Event.h"
#include "webapi/Records.h"

class SceneLoad;

/// Who is signed in. Everybody reads it as `SeverLoad::PianoUser` and `SeverLoad::LocalAllPaths`. Main thread.
class UserSession {
public:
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

    static constexpr const char *SceneName = "Load"; ///< of the login
};
