#pragma once
#include "engine/Statics.h"

#include <QList>

class PersonalAuthentication {
public:
    /// Id and server path of the certificates chosen in the picture library, in the order of the taps.
    static inline UserStatic<QList<std::pair<qint64, QString>>> PostermyDic;
    static inline Flag isUpdatePoster; ///< PostermyDic holds a new choice
};
