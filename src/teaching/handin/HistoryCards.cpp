#include "teaching/handin/HistoryCards.h"

#include "engine/Pages.h"
#include "teaching/handin/RunOnStaff.h"
#include "teaching/handin/SubmitWork.h"
#include "teaching/homework/WorkData.h"

static void openSubmitPage(SubmitWork::Opener opener, const WorkData &entry)
{
    SubmitWork::Pagesubmit = opener;
    Pages::get().open(SubmitWork::PageName, {{"songTitle", entry.music_Title}, {"grade", entry.practise_Grade}});
}

void PraciteHistory::OnSubmitClick(const QVariant &work)
{
    const auto entry = work.value<WorkData>();
    exerciseMid = entry.work_mid;
    exerciseid = entry.practise_Id;
    openSubmitPage(SubmitWork::ExerciseCard, entry);
}

void CheckGrade::OnSubmitClick(const QVariant &work)
{
    const auto entry = work.value<WorkData>();
    check = entry.work_mid;
    sort = entry.practise_Id;
    teacher = entry.TeachID;
    openSubmitPage(SubmitWork::ExamCard, entry);
}

void CheckGrade::OnGradeClick(const QVariant &work)
{
    const auto entry = work.value<WorkData>();
    RunOnStaff::open(entry.practise_Id, entry.music_Title);
}
