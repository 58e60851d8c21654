// What users report about one another, kept for the people behind the server.
#include "Api.h"

#include "webapi/ReportApi.h"

namespace server {

template <> inline constexpr const char *TableOf<api::UserReport> = "UserReport";

void addReports(Api &api)
{
    Database &db = api.db;
    db.createTable<api::UserReport>();
    api.onBool("POST", "Report/Add", [&api, &db](const Call &call) {
        auto report = call.record<api::UserReport>();
        const QStringList screenshots = report.Screenshots.split(u'|');
        if (report.Reason.isEmpty() || report.Content.isEmpty() || screenshots.size() > 5
            || !(report.AboutUserId || report.RoomId))
            throw Refusal(QStringLiteral("请填写相关内容"));
        for (const QString &path : screenshots)
            if (!db.value<int>("SELECT COUNT(*) FROM UploadFile WHERE UserId = ? AND FileType = 1 AND Path = ?", call.userId,
                               path))
                throw Refusal(QStringLiteral("请上传要举报的截图"));
        report.UserId = call.userId;
        db.insert(report);
        api.options.say(QStringLiteral("report %1 by %2 about %3").arg(report.Id).arg(report.UserId).arg(report.AboutUserId)
                        + (report.RoomId ? QStringLiteral(" in room %1").arg(report.RoomId) : QString()));
        return reply(true);
    });
}

}
