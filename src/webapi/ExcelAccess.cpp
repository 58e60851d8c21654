#include "webapi/ExcelAccess.h"

#include <mutex>

namespace {

std::mutex lock;
QString workbook;

template <class Number> Number wholeNumber(const QString &text, const char *name)
{
    bool isNumber = true;
    const qint64 number = text.isEmpty() ? 0 : text.toLongLong(&isNumber);
    if (!isNumber || !std::in_range<Number>(number))
        throw std::invalid_argument(std::string(name) + " is no number: " + text.toStdString());
    return Number(number);
}

// Records whose sheets have other columns than they have fields.
struct ReviewRow : ReviewData {
    QK_FIELDS(rev_id, rev_TypeID, rev_contentID, rev_title, rev_collectType, rev_userid, rev_userhead, rev_userNickName,
              rev_content, rev_liked, rev_MusicTitle, rev_HeadPath, rev_DiscussType, rev_CreateTime, rev_GiveUser, Commentsdatas)
};
struct PupilRow : QK::WebAPI::Client::ViewSubscribe {
    QK_FIELDS(ID, UserID, TeacherID, GroupID, Status, Expires, NickName, HeaderImg, Sex, Age, Remark, CreateTime, UpdateTime)
};
struct ApplicationRow : QK::WebAPI::Client::ViewSubscribeLog {
    QK_FIELDS(ID, UserID, TeacherID, Duration, NickName, HeaderImg, Sex, Age, Audit, CreateTime, UpdateTime)
};

template <class Record, class Row> QList<Record> recordsOf(const QList<Row> &rows) { return {rows.begin(), rows.end()}; }

}

QList<ReviewData> ExcelAccess::SelectMenuTable4(const QString &sheetName)
{
    return recordsOf<ReviewData>(select<ReviewRow>(sheetName));
}
QList<QK::WebAPI::Client::ViewSubscribe> ExcelAccess::StudentSubscribes(const QString &SheetName)
{
    return recordsOf<QK::WebAPI::Client::ViewSubscribe>(select<PupilRow>(SheetName));
}
QList<QK::WebAPI::Client::ViewSubscribeLog> ExcelAccess::ApplyStudentSubscribes(const QString &SheetName)
{
    return recordsOf<QK::WebAPI::Client::ViewSubscribeLog>(select<ApplicationRow>(SheetName));
}

void ExcelAccess::UseFolder(const QString &userFolder)
{
    std::lock_guard guard(lock);
    workbook = userFolder.isEmpty() ? QString() : userFolder + QStringLiteral("/SingData.xlsx");
}

QString ExcelAccess::path()
{
    std::lock_guard guard(lock);
    return workbook;
}

void ExcelAccess::read(const QString &text, const char *name, int &field) { field = wholeNumber<int>(text, name); }

void ExcelAccess::read(const QString &text, const char *name, qint64 &field) { field = wholeNumber<qint64>(text, name); }

void ExcelAccess::read(const QString &text, const char *name, QDateTime &field)
{
    field = QDateTime::fromString(text, QStringLiteral("yyyy/M/d H:mm:ss"));
    if (!field.isValid())
        field = QDateTime::fromString(text, Qt::ISODate);
    if (!field.isValid() && !text.isEmpty())
        throw std::invalid_argument(std::string(name) + " is no time: " + text.toStdString());
}
