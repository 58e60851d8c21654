#pragma once
#include <QDateTime>

namespace QK::Helper {

class DateTimeHelper {
public:
    /// Seconds (or milliseconds) from 1970-01-01 00:00 to the local wall clock: the time zone stays in, so the
    /// value is eight hours ahead of Unix time in China. This is what the request proof carries.
    static qint64 GetCurrentTimeUnix(bool isMilliseconds = false)
    {
        return wallClockUnix(QDateTime::currentDateTime(), isMilliseconds);
    }
    /// The same for a given moment; a half second goes to the even neighbour.
    static qint64 wallClockUnix(const QDateTime &moment, bool isMilliseconds = false);

    /// Local time in 18 digits, down to a tenth of a millisecond. Nothing calls it.
    static QString Tostr();
};

}
