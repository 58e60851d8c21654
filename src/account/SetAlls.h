#pragma once
#include "engine/Statics.h"

#include <QMap>
#include <QStringList>

/// What other screens hand to the Me page.
class SetAlls {
public:
    static inline Flag MyInformation;              ///< the Me tab has been opened: load the personal information
    static inline Flag IsReloadAccountInformation; ///< the user's record has been replaced: show it anew
    static inline Flag isReashAtter;               ///< the user's own follow counts may have changed

    // The picture library writes the choice, then raises its flag.
    static inline UserStatic<QMap<qint64, QString>> myDic;   ///< the avatar: picture id to server path
    static inline UserStatic<QMap<qint64, QString>> myDicBG; ///< the cover, likewise
    static inline UserStatic<QStringList> albumChoice;       ///< server paths for the album, in the order of the taps
    static inline UserStatic<bool> DetailImageUpdate, BGImageUpdate, AlbumImageUpdate;

    /// How the teacher page was opened: 1 from a teacher's entrance, 2 for certification.
    static inline UserStatic<int> TeachorStudent;
    /// The folder of the list of uploaded videos: the user's folder + "/AllVideoList".
    static inline UserStatic<QString> VideoPath;
};
