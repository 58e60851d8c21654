#pragma once
#include <QString>

/// The login token, kept from one start to the next: "userinfo.txt" of the app's folder.
class TokenStore {
public:
    /// Replaces the kept one, in the background. A token that can't be kept costs the user a login next time, no more.
    static void keep(const QString &token);
    /// Also ends a keep() that is still under way.
    static void forget();
    /// "" when there is none that can be read. Blocks: call it off the main thread. Files of the older kind, with the
    /// bare token in them, are read too.
    static QString read();
};
