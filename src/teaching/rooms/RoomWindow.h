#pragma once
#include "messaging/IMSDK.h"
#include "webapi/Records.h"

#include <functional>

/// The hours in which a practice room is open each day. Only hours and minutes count, so a window over midnight, or one
/// that ends at 00:00, is never open. The server would open it, but every app in use goes by this rule: a teacher and
/// pupils with different versions would disagree about the room. So the set-up page warns of such hours.
struct RoomWindow {
    QTime start, end;

    /// Of a room or of one of its openings.
    template <class Room> static RoomWindow of(const Room &room) { return {minuteOf(room.StartTime), minuteOf(room.EndTime)}; }

    /// Whether the time of day lies strictly within the window.
    bool GetTimeSpan(const QDateTime &time) const { return start.isValid() && start < time.time() && time.time() < end; }
    bool isOpen() const { return GetTimeSpan(now()); }
    /// "18:00-19:00"; empty for a window that isn't set.
    QString text() const { return start.isValid() ? start.toString("HH:mm") + u'-' + end.toString("HH:mm") : QString(); }

    /// By the messaging service's clock where the tablet's own is some minutes off: its pupil would find an open room shut.
    /// One that is further off may have been set by hand to make up for a wrong time zone, and is right in it.
    static QDateTime now()
    {
        if (clock)
            return clock();
        const auto own = QDateTime::currentDateTime(), right = QDateTime::fromMSecsSinceEpoch(IMSDK::get().serverTimeMs());
        return std::abs(own.secsTo(right)) < 30 * 60 ? right : own;
    }
    /// Tests put a clock of their own here.
    static inline std::function<QDateTime()> clock;

private:
    static QTime minuteOf(const QDateTime &time) { return {time.time().hour(), time.time().minute()}; }
};

/// What banner and pages say about a room or one of its openings: the keys `title`, `profile`, `window` and `cover`.
template <class Room> QVariantMap roomHeading(const Room &room)
{
    return {{"title", room.Title + "练习房(" + QString::number(room.Online) + u')'},
            {"profile", room.Profile},
            {"window", RoomWindow::of(room).text()},
            {"cover", room.CoverImg}};
}

inline const QString RoomNeedsPiano = "钢琴未连接，请连接钢琴后再进入房间";
