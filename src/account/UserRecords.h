#pragma once
#include "account/RecordCache.h"

/// The records of other users, which the device keeps.
struct UserRecords {
    using User = QK::WebAPI::Client::User;
    static inline RecordCache<User> UserDetailCache{"UserDetailCreate"}; ///< in recordFolder()

    /// For tasks: a user from the server, and into the cache.
    static Fetched<User> fetchUser(const QString &folder, qint64 userId);
    /// The work of a task that gets a user from the cache, else from the server.
    static std::function<Fetched<User>()> userWork(qint64 userId);
};
