#pragma once
#include "webapi/Records.h"

/// A row of the square: a published work with its author, or a live room with its owner. Written to a store, it is the
/// record of a downloaded work. A row from a list knows only Id, HeadLine and PosterImg of its work.
struct SquareItems {
    int IDS = 0;
    QString HeadImage, Nickname;
    int Liked = 0, Collected = 0;
    QString CeateType; ///< the key of the tab that made the row; null outside the tabs
    QString Summary;
    QK::WebAPI::Client::CreativeCenter CreativeCenter;
    QK::WebAPI::Client::LiveRoom LiveRoom;
    qint64 UserID = 0;
    bool isUpdate = false;
    QK_FIELDS(IDS, HeadImage, Nickname, Liked, Collected, CeateType, Summary, CreativeCenter, LiveRoom, UserID, isUpdate)

    static SquareItems ofWork(const QK::WebAPI::Client::ViewCreativeCenter &work, const QString &tabKey = {});
    static SquareItems ofOwnWork(const QK::WebAPI::Client::CreativeCenter &work, const QK::WebAPI::Client::User &user);
    static SquareItems ofRoom(const QK::WebAPI::Client::LiveRoom &room);
    static SquareItems ofHistory(const QString &entry);

    bool isRoom() const { return LiveRoom.Id > 0; }
    bool isHistory() const { return CreativeCenter.Id == HistoryId; }
    /// What the server knows the work or the room by: the `id` of a PagedList.
    qint64 id() const { return isRoom() ? LiveRoom.Id : CreativeCenter.Id; }
    QString title() const { return isRoom() ? LiveRoom.Title : CreativeCenter.HeadLine; }

    static constexpr qint64 HistoryId = -1;
    static constexpr const char *RoomKey = "zibo";
};
