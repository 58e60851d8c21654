#include "teaching/homework/WorkTexts.h"

#include "teaching/handin/SubmitWork.h"
#include "webapi/OldRecords.h"

static QStringList reachedFacts(const WorkData &run)
{
    const int seconds = run.practise_Duation;
    QStringList facts{seconds < 60 ? QStringLiteral("用时 %1秒").arg(seconds)
                                   : QStringLiteral("用时 %1分%2秒").arg(seconds / 60).arg(seconds % 60)};
    if (run.rhythm != 0 || run.timevalue != 0 || run.power != 0)
        facts << QStringLiteral("节奏 %1").arg(run.rhythm) << QStringLiteral("时值 %1").arg(run.timevalue)
              << QStringLiteral("力度 %1").arg(run.power);
    return facts;
}

static QString handInStateText(const WorkData &work)
{
    if (work.status == int(HomeWorkStatus::已批改))
        return "已批改";
    const bool isHandedIn =
        work.status == int(HomeWorkStatus::已提交) || work.work_Issubmit == 1 || work.work_Id == SubmitWork::sort_id;
    return isHandedIn ? "已提交" : "未提交";
}

WorkTexts WorkTexts::of(const WorkData &work)
{
    WorkTexts texts;
    texts.title = work.music_Title.simplified();
    texts.poster = work.music_Poster;
    texts.composer = work.music_Composer;
    texts.level = work.music_Level;
    texts.teacher = work.OwnerNickName.simplified();
    texts.teacherFace = work.TeachImage;
    texts.time = timeText(work.time);
    if (work.type == WorkData::Open) {
        if (texts.title.isEmpty())
            texts.title = work.kind();
        if (work.workID == 0)
            texts.composer = "曲目任选";
        texts.deadline = work.Endtime.simplified();
        texts.facts = work.facts();
        texts.note = work.intoduse.trimmed();
    } else {
        texts.asked = ToolBox::Work::readSummary(work.work_Conent).asked;
        texts.facts = reachedFacts(work);
        texts.grade = QString::number(work.practise_Grade);
        texts.state = handInStateText(work);
        texts.note = work.work_Remarks.trimmed();
        texts.comment = work.work_Comment.trimmed();
    }
    return texts;
}

QString WorkTexts::versionAndMode(const ToolBox::Work &card)
{
    const QString mode = card.modeName();
    return QStringList{"入门版", "专业版"}.value(qsizetype(card.model) - ToolBox::Work::Beginner, "无") + "--"
           + (mode.isEmpty() ? "无" : mode);
}
