#include "older/comments/CommentRows.h"

#include "engine/Device.h"
#include "engine/Pages.h"
#include "older/comments/CeatComment.h"
#include "older/comments/EditoIntance.h"
#include "older/comments/ReplyComs.h"
#include "webapi/FlieTool.h"

void CreatPrefab::SetItemData(const ReviewData &itemData)
{
    const QString &head = itemData.rev_HeadPath;
    show(itemData, head.isEmpty() ? QString()
                   : head == "0"  ? ToolBox::FlieTool::PathOf(CeatComment::filepath(), itemData.rev_userNickName, ".jpg")
                                  : itemData.rev_userhead);
}

void CreatPrefab::ReplyClick()
{
    CreatePerson = m_comment;
    Pages::get().open(ReplyComs::PageName);
}

void CreatPrefab::OnRemoveCommClick() { EditoIntance::WarnPageShow(CeatComment::Sheet, m_comment); }

void ComToCom::setRecord(const QVariant &record)
{
    m_reply = record.value<ReplyComData>();
    show({.rev_id = QString::number(m_reply.ID),
          .rev_userid = m_reply.userid,
          .rev_userNickName = m_reply.userNickName,
          .rev_content = m_reply.content,
          .rev_liked = m_reply.liked,
          .rev_CreateTime = m_reply.Creatime,
          .rev_GiveUser = QString::number(m_reply.ReplyGive)},
         m_reply.HeadPath);
}

void ComToCom::OnGiveLiveClick()
{
    if (Device::get().reach() != Device::None)
        toggleLike();
}

void ComToCom::OnRemoveClick() { EditoIntance::WarnPageShow(m_sheet, m_comment); }
