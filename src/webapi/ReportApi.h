#pragma once
// The web API's call for reporting a user or a live room.
#include "webapi/HttpApi.h"

namespace QK::WebAPI::Client {

struct UserReport {
    qint64 Id = 0, UserId = 0; ///< these two and the time are the server's to fill
    QDateTime CreateTime;
    qint64 AboutUserId = 0, RoomId = 0; ///< at least one of them
    QString Reason, Content;
    QString Screenshots; ///< paths of the user's own uploaded pictures, joined by "|"
    QK_FIELDS(Id, UserId, CreateTime, AboutUserId, RoomId, Reason, Content, Screenshots)
};

/// This call behaves like those of HttpApi.
class ReportApi {
public:
    static Reply<bool> AddReport(const UserReport &report);
};

}
