#include "works/comments/CommentRemove.h"

#include "account/SeverLoad.h"
#include "engine/Device.h"
#include "shell/EditorPages.h"

using namespace QK::WebAPI::Client;

void CommentRemove::OnRemoveCommClick(qint64 commentId)
{
    const auto &all = m_comments->DataAllComment();
    const auto comment = std::ranges::find(all, commentId, &ViewComment::Id);
    if (comment == all.end() || m_step != Idle)
        return;
    if (comment->UserId != SeverLoad::PianoUser.Id)
        return EditorPages::OnProtmptPageShow("该条评论不是您的评论");
    m_commentId = commentId;
    setStep(Asking);
}

void CommentRemove::OnSureClick()
{
    if (m_step != Asking)
        return;
    if (Device::get().reach() == Device::None)
        return EditorPages::showNoNetwork();
    auto send = [subject = m_comments->subject(), id = m_commentId] {
        auto reply = HttpApi::DelComment(id);
        if (reply && reply->Code == 0)
            subject.changeCopy(
                [id](auto &comments) { comments.removeIf([id](const ViewComment &one) { return one.Id == id; }); });
        return reply;
    };
    auto done = [this](auto reply) {
        setStep(Idle);
        if (reply && reply->Code == 0)
            m_comments->remove(m_commentId);
        else
            EditorPages::OnProtmptPageShow(reply && !reply->Msg.isEmpty() ? reply->Msg : "删除失败，请重试");
    };
    setStep(Deleting);
    runWrite("comments", DataSoureComment::PatienceSeconds, send, done);
}

void CommentRemove::setStep(Step step)
{
    m_step = step;
    emit stepChanged();
}
