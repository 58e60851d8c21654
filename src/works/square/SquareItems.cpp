#include "works/square/SquareItems.h"
#include "webapi/Faces.h"

SquareItems SquareItems::ofWork(const QK::WebAPI::Client::ViewCreativeCenter &work, const QString &tabKey)
{
    SquareItems row;
    row.Nickname = work.NickName;
    row.HeadImage = work.HeaderImg;
    row.CreativeCenter.Id = work.Id;
    row.CreativeCenter.PosterImg = work.PosterImg;
    row.CreativeCenter.HeadLine = work.HeadLine;
    row.Summary = work.Summary;
    row.UserID = work.UserId;
    row.CeateType = tabKey;
    return row;
}

SquareItems SquareItems::ofOwnWork(const QK::WebAPI::Client::CreativeCenter &work, const QK::WebAPI::Client::User &user)
{
    SquareItems row;
    row.CreativeCenter = work;
    row.Nickname = user.NickName;
    row.UserID = user.Id;
    row.HeadImage = smallFaceOf(user);
    row.Summary = user.Summary;
    return row;
}

SquareItems SquareItems::ofRoom(const QK::WebAPI::Client::LiveRoom &room)
{
    SquareItems row;
    row.LiveRoom = room;
    row.UserID = room.UserId;
    row.CeateType = RoomKey;
    return row;
}

SquareItems SquareItems::ofHistory(const QString &entry)
{
    SquareItems row;
    row.CreativeCenter.Id = HistoryId;
    row.CreativeCenter.HeadLine = row.LiveRoom.Title = entry;
    return row;
}
