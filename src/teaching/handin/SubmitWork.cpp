#include "teaching/handin/SubmitWork.h"

#include "engine/Pages.h"
#include "shell/EditorPages.h"
#include "teaching/handin/HistoryCards.h"

using QK::WebAPI::Client::HomeworkApi;
using QK::WebAPI::Client::HomeWorkUser;

static const PageEntry submitPage{SubmitWork::PageName, "Teaching/SubmitWorkPage"};

// A further run of a song answers the same homework as the last one did. Hand-ins of this very run come first.
static Fetched<QList<HomeWorkUser>> earlierHandIns(const QString &mid, int resultId)
{
    const auto reply = HomeworkApi::GetMyHandIns();
    if (!reply || reply->Code != 0)
        return {};
    QList<HomeWorkUser> ofSong;
    for (const HomeWorkUser &handIn : reply->Data.value_or(QList<QK::WebAPI::Client::ViewHandIn>()))
        if (handIn.MID == mid)
            ofSong.append(handIn);
    std::ranges::stable_partition(ofSong, [resultId](const HomeWorkUser &handIn) { return handIn.PlayID == resultId; });
    return ofSong;
}

void SubmitWork::OnSubmitsClick()
{
    if (Pagesubmit == ExamCard)
        submitData(CheckGrade::check, CheckGrade::sort);
    else if (Pagesubmit == ExerciseCard)
        submitData(PraciteHistory::exerciseMid, PraciteHistory::exerciseid);
}

void SubmitWork::submitData(const QString &datas, int id)
{
    if (beginSending())
        send({datas, id}, [datas, id] { return earlierHandIns(datas, id); });
}

void SubmitWork::onSent(int acceptedCount, bool byAll)
{
    if (acceptedCount > 0 && Pagesubmit == ExamCard)
        sort_id = *CheckGrade::sort;
    if (byAll)
        EditorPages::IntentShow("提交成功", NoticeSeconds, "check");
}

void SubmitWork::OnReturnClick()
{
    if (!isSending())
        emit finished();
}
