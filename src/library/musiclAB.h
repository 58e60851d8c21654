#pragma once
#include <QString>

/// One song row of the library's lists.
struct musiclAB {
    qint64 sing_id = 0;
    QString MusicTitle;
};
