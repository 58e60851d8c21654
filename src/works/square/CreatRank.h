#pragma once
#include "engine/Statics.h"
#include "shell/Load.h"
#include "works/square/RecordCache.h"
#include "works/square/SquareItems.h"

/// The script of one row that shows a work or a live room (WorkRow.qml): in the square, its search, the player's
/// recommendations and on a user's page. Rows are recycled: nothing of an earlier item may stay or still arrive.
class CreatRank : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
public:
    using CreativeCenter = QK::WebAPI::Client::CreativeCenter;
    using User = QK::WebAPI::Client::User;

    static inline UserStatic<SquareItems> SquaresData; ///< the row last chosen for listening or viewing
    static inline SceneStatic<bool> m_Tuijian;         ///< that row came from the square, so it has recommendations
    static inline UserStatic<QString> VideoPath;       ///< the video of the work being viewed
    static inline UserStatic<QString> PlaySong;        ///< the title last sent to the listening bar from a row
    static inline float speed = 0; ///< of the listening disc in degrees per second: 100 while a work sounds, else 0

    static inline RecordCache<CreativeCenter> DetailCache{"DetailCreate"};
    static inline RecordCache<User> UserDetailCache{"UserDetailCreate"};
    // For tasks; `folder` is SqureData::Paths(). From the cache, else from the server and into the cache.
    /// A deleted work comes with Deleted set, and is not cached.
    static Fetched<CreativeCenter> detailOf(const QString &folder, qint64 workId);
    static Fetched<User> userOf(const QString &folder, qint64 userId);
};
