#pragma once
#include "library/musiclAB.h"

#include <QList>

/// What the search lists: found songs, or earlier searches (their sing_id is -1).
class DataSoureSeach {
public:
    static inline QList<musiclAB> SeachData;
};
