#include "works/creations/CreationPosters.h"

#include "shell/EditorPages.h"
#include "shell/SceneSwitch.h"
#include "works/creations/LoadContent.h"
#include "works/creations/RecordVideoWorks.h"
#include "works/detail/Game5Creative.h"
#include "works/editor/game5.h"
#include "works/publish/CreatePulish.h"

void CreationPosters::edit(const std::optional<CreativeCenter> &draft)
{
    if (SceneSwitch::isBusy()) // a second tap must not change what the editor is about to open
        return;
    PlayCreation = draft;
    LoadContent::isCGOpen = draft.has_value();
    LoadContent::CretionCentronsss = std::nullopt;
    RecordVideoWorks::isPlayOrLuzhi = false;
    RecordVideoWorks::DeleteVideo = !draft;
    EditorPages::instance->startRoutine(game5::enter()); // a tile may be gone before the switch is over
}

void CreationPosters::SetItemData(const CreativeCenter &datas, int index)
{
    PosterUpdate = datas;
    m_index = index;
    emit workChanged();
}

void CreationPosters::OnGamesClick()
{
    if (m_index == InPicker)
        return SelectCreative();
    if (m_index == InDrafts)
        return edit(PosterUpdate);
    if (!isPublic())
        return EditorPages::OnProtmptPageShow("此作品还在审核中");
    RecordVideoWorks::isPlayOrLuzhi = !PosterUpdate.VideoUrl.isEmpty();
    PlayCreation = PosterUpdate;
    Game5Creative::open(PosterUpdate);
}

void CreationPosters::OnPosterClick() { CreatePulish::open(PosterUpdate, m_index == InDrafts); }

void CreationPosters::SelectCreative()
{
    auto &chosen = *VideoCreative;
    chosen = chosen && chosen->Id == PosterUpdate.Id ? std::nullopt : std::optional(PosterUpdate);
    Icon1Name = QString::number(PosterUpdate.Id);
    isIcon1 = true;
}

QString CreationPosters::title() const { return PosterUpdate.HeadLine.simplified(); }

QString CreationPosters::date() const
{
    const QDateTime &time = m_index < 0 || !PosterUpdate.UpdateTime.isValid() ? PosterUpdate.CreateTime : PosterUpdate.UpdateTime;
    return time.toLocalTime().toString("yyyy/M/d HH:mm");
}

QString CreationPosters::video() const
{
    if (PosterUpdate.VideoUrl.isEmpty())
        return "无视频";
    const int seconds = PosterUpdate.VideoTime / 1000;
    return QStringLiteral("视频 %1:%2").arg(seconds / 60).arg(seconds % 60, 2, 10, QLatin1Char('0'));
}

QString CreationPosters::marker() const
{
    if (isPublic())
        return "已发布";
    return m_index < 0 && PosterUpdate.Published == 0 ? "草稿" : "审核中";
}
