#pragma once
#include "engine/Statics.h"
#include "shell/Load.h"

/// The follow counts of one user, as they are kept in the store "UserAtter".
struct Users {
    qint64 UserDataID = 0;
    int AttertCount = 0;  ///< follows
    int Attert1Count = 0; ///< fans
    int Attert2Count = 0; ///< likes
    int is_Atters = 0;    ///< not 0 when the signed-in user follows or likes this user
    QK_FIELDS(UserDataID, AttertCount, Attert1Count, Attert2Count, is_Atters)
};

/// The counts of the user whom a page shows: the stored ones at once, then the server's. A member of a script:
/// `FollowCounts m_counts{this};`.
class FollowCounts : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("scripts own their counts")
    Q_PROPERTY(int follows READ follows NOTIFY changed)
    Q_PROPERTY(int fans READ fans NOTIFY changed)
    Q_PROPERTY(int likes READ likes NOTIFY changed)
    Q_PROPERTY(bool followed READ isFollowed NOTIFY changed)
    Q_PROPERTY(bool known READ isKnown NOTIFY changed)
    Q_PROPERTY(bool awaited READ isAwaited NOTIFY changed)
public:
    static inline Flag isReashAtter; ///< the user's own counts may have changed

    explicit FollowCounts(SceneScript *owner) : QObject(owner), m_owner(owner), m_load(owner)
    {
        connect(&m_load, &LoadState::changed, this, &FollowCounts::changed);
    }

    /// The folder of the store, which another user's page also keeps its works in.
    static QString UserMessagePath();
    /// Brings an accepted follow, or its end, into the stored counts of that user, if there are any. It blocks.
    static void storeFollowed(const QString &folder, qint64 userId, bool followed);

    /// Another user begins with zeros; the same one keeps what is shown until there is something newer.
    void load(qint64 userId);
    /// The server has accepted that the signed-in user follows this user, or does so no longer.
    void setFollowed(bool followed);

    int follows() const { return m_counts.AttertCount; }
    int fans() const { return m_counts.Attert1Count; }
    int likes() const { return m_counts.Attert2Count; }
    bool isFollowed() const { return m_counts.is_Atters != 0; }
    /// False while neither the store nor the server has given any counts.
    bool isKnown() const { return m_known; }
    /// The zeros are only there until the first answer comes.
    bool isAwaited() const { return !m_known && m_load.isBusy(); }

signals:
    void changed();

private:
    void show(const Users &counts, bool known);

    SceneScript *m_owner;
    Load<Users> m_load;
    Users m_counts;
    bool m_known = false;
};
