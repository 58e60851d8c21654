#include "lists/comments/CommentRemove.h"

#include "account/SeverLoad.h"
#include "engine/Device.h"
#include "engine/Pages.h"
#include "shell/EditorPages.h"

using namespace QK::WebAPI::Client;

static const PageEntry commentMenu{CommentRemove::PageName, "Lists/CommentMenu", Pages::Panel};
static const PageEntry commentQuestion{CommentRemove::QuestionName, "Lists/CommentRemoveQuestion", Pages::Panel};

void CommentRemove::offerFor(DataSoureComment *comments, qint64 commentId)
{
    s_comments = comments;
    s_commentId = commentId;
    EditorPages::CommentRemoveShow();
}

void CommentRemove::OnRemoveCommClick()
{
    if (!s_comments)
        return;
    const auto &all = s_comments->DataAllComment();
    const auto comment = std::ranges::find(all, s_commentId, &ViewComment::Id);
    if (comment == all.end())
        return;
    if (comment->UserId == SeverLoad::PianoUser.Id)
        EditorPages::CommentShow();
    else
        EditorPages::OnProtmptPageShow("该条评论不是您的评论");
}

void CommentRemove::OnSureClick()
{
    if (m_deleting)
        return;
    if (!s_comments)
        return EditorPages::CommentHide();
    if (Device::get().reach() == Device::None)
        return EditorPages::showNoNetwork();
    auto send = [subject = s_comments->subject(), id = s_commentId] {
        auto reply = HttpApi::DelComment(id);
        if (reply && reply->Code == 0)
            subject.changeCopy(
                [id](auto &comments) { comments.removeIf([id](const ViewComment &one) { return one.Id == id; }); });
        return reply;
    };
    auto done = [comments = s_comments, id = s_commentId](auto reply) {
        if (!reply || reply->Code != 0)
            EditorPages::OnProtmptPageShow(reply && !reply->Msg.isEmpty() ? reply->Msg : "删除失败，请重试");
        else if (comments)
            comments->remove(id);
        EditorPages::CommentHide();
    };
    m_deleting = true;
    emit deletingChanged();
    runWrite("comments", DataSoureComment::PatienceSeconds, send, done);
}

void CommentRemove::OnRefuseClick() { EditorPages::CommentHide(); }
