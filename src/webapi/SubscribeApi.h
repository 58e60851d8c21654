#pragma once
// The web API's calls for teachers and subscriptions. See docs/web-api.md.
#include "webapi/HttpApi.h"

namespace QK::WebAPI::Client {

/// A teacher's subscription offer. The prices are those of one month in each plan.
struct PianoTeacher {
    int ID = 0;
    QString NickName, HeaderImg, Address, Summary;
    int OpenExperience = 0, MonthPrice = 0, SeasonDiscount = 0, HalfYearDiscount = 0, YearDiscount = 0;
    int SubscribeCount = 0, SubscribeOpen = 0;
    QK_FIELDS(ID, NickName, HeaderImg, Address, Summary, OpenExperience, MonthPrice, SeasonDiscount, HalfYearDiscount,
              YearDiscount, SubscribeCount, SubscribeOpen)
};

/// These calls behave like those of HttpApi. duration is a SubscribeTypeEnum; Id is that of an application.
class SubscribeApi {
public:
    /// The teachers who are open for subscriptions, with their terms.
    static Reply<QList<PianoTeacher>> GetTeacherList(const PageTablePara &pageTablePara);
    static Reply<PianoTeacher> UpdateTeacherTerms(const PianoTeacher &terms);
    static Reply<bool> ApplySubscribe(qint64 teacherId, int duration);
    static Reply<bool> StartTrial(qint64 teacherId);
    /// Whether the user could start one.
    static Reply<bool> OffersTrial(qint64 teacherId);
    /// The user's running subscriptions, each with its teacher's name and picture.
    static Reply<QList<ViewSubscribe>> GetMySubscribes();
    static Reply<QList<ViewSubscribeLog>> GetMyApplications();
    static Reply<ViewSubscribeLog> CancelApplication(qint64 Id);
    static Reply<QJsonValue> DelApplication(qint64 Id);
    /// A teacher's running subscriptions and waiting applications, each with its pupil's name and picture.
    static Reply<QList<ViewSubscribe>> GetMyStudents();
    static Reply<QList<ViewSubscribeLog>> GetStudentApplications();
    static Reply<bool> AuditApplication(qint64 Id, bool accepted);
};

}
