#include "teaching/homework/WorkSheet.h"

#include "webapi/ExcelAccess.h"
#include "webapi/OldRecords.h"

namespace {

constexpr const char *WorkSheetName = "Sheet4";
constexpr int TypeColumn = 16, DetailsColumn = 18;

struct WorkDetails : ToolBox::Work {
    int TeachID = 0;
    QString TeachImage;
    QDateTime time;
    QK_FIELDS_ON(ToolBox::Work, TeachID, TeachImage, time)
};

struct WorkSheetRow : ExerciseData {
    QString details; // WorkDetails as JSON
    QK_FIELDS_ON(ExerciseData, details)
};

const std::pair<HomeWorkStatus, QString> StatusTexts[] = {{HomeWorkStatus::已提交, "已提交"}, {HomeWorkStatus::已批改, "已批改"}};

WorkSheetRow sheetRowOf(const WorkData &work)
{
    WorkSheetRow row;
    row.m_Homeworkid = work.work_Homeworkid;
    row.m_Id = work.work_Id;
    row.m_MusicPoster = work.music_Poster;
    row.m_MusicLevel = work.music_Level;
    row.m_MusicTitle = work.music_Title;
    row.m_MusicCompose = work.music_Composer;
    row.m_PractiseId = work.practise_Id;
    row.m_PractiseDuation = work.practise_Duation;
    row.m_PractiseGrade = work.practise_Grade;
    row.m_Remarks = work.work_Remarks;
    row.m_Conent = work.work_Conent;
    row.m_Comment = work.work_Comment;
    for (const auto &[status, text] : StatusTexts)
        if (work.status == int(status))
            row.status = text;
    row.m_WorkMid = work.work_mid;
    row.m_Submit = work.work_Issubmit;
    row.m_Type = work.type;
    row.m_paths = work.paths;
    row.details = QString::fromUtf8(QK::WebAPI::Client::toJsonText(WorkDetails{work, work.TeachID, work.TeachImage, work.time}));
    return row;
}

WorkData workOf(const WorkSheetRow &row)
{
    const auto details = QK::WebAPI::Client::fromJsonText<WorkDetails>(row.details.toUtf8()).value_or(WorkDetails{});
    WorkData work(details);
    work.TeachID = details.TeachID;
    work.TeachImage = details.TeachImage;
    work.time = details.time;
    work.work_Homeworkid = row.m_Homeworkid;
    work.work_Id = row.m_Id;
    work.music_Poster = row.m_MusicPoster;
    work.music_Level = row.m_MusicLevel;
    work.music_Title = row.m_MusicTitle;
    work.music_Composer = row.m_MusicCompose;
    work.practise_Id = row.m_PractiseId;
    work.practise_Duation = row.m_PractiseDuation;
    work.practise_Grade = row.m_PractiseGrade;
    work.work_Remarks = row.m_Remarks;
    work.work_Conent = row.m_Conent;
    work.work_Comment = row.m_Comment;
    for (const auto &[status, text] : StatusTexts)
        if (row.status == text)
            work.status = int(status);
    work.work_mid = row.m_WorkMid;
    work.work_Issubmit = row.m_Submit;
    work.type = row.m_Type;
    work.paths = row.m_paths;
    return work;
}

void readCell(const QString &text, QString &field) { field = text; }
void readCell(const QString &text, int &field) { field = text.toInt(); }

}

QList<WorkData> WorkSheet::read(const QString &path, const QString &type)
{
    QList<WorkData> works;
    Excels book = ExcelHelper::LoadExcel(path);
    const ExcelTable *sheet = book.Find(WorkSheetName);
    for (int number = 2, last = sheet ? sheet->NumberOfRows() : 0; number <= last; ++number) {
        if (sheet->GetValue(number, 1).isEmpty() || sheet->GetValue(number, TypeColumn) != type)
            continue;
        WorkSheetRow row;
        int column = 0;
        WorkSheetRow::eachField(row, [&](const char *, auto &field) { readCell(sheet->GetValue(number, ++column), field); });
        works.append(workOf(row));
    }
    return works;
}

void WorkSheet::replace(const QString &path, const QString &type, const QList<WorkData> &works)
{
    ExcelHelper::ChangeExcel(path, [&](Excels &book) {
        if (ExcelTable *sheet = book.Find(WorkSheetName))
            sheet->DeleteRows(TypeColumn, type);
        for (const WorkData &work : works)
            ExcelAccess::AddRow(book, WorkSheetName, sheetRowOf(work));
        if (!works.isEmpty())
            book.Find(WorkSheetName)->SetValue(1, DetailsColumn, "Details");
    });
}
