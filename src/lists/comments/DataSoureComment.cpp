#include "lists/comments/DataSoureComment.h"

#include "account/UserPage.h"
#include "engine/Device.h"
#include "lists/comments/CommentRemove.h"
#include "shell/EditorPages.h"

using namespace QK::WebAPI::Client;

DataSoureComment::DataSoureComment(QObject *parent) : SceneScript(parent)
{
    m_preview.follow(&m_all);
    connect(&m_all, &LoadState::changed, this, [this] {
        m_preview.update(m_all.backing());
        emit titleChanged();
    });
    connect(&m_likes, &Relations::changed, this, [this] {
        m_all.DoRefreshDataSource();
        m_preview.DoRefreshDataSource();
    });
    connect(&m_likes, &Relations::removalRefused, this, &EditorPages::OnProtmptPageShow);
}

PagedList<ViewComment>::Settings DataSoureComment::showing(int rowsAtATime)
{
    return {.firstWindow = rowsAtATime, .step = rowsAtATime, .renumbers = false, .adapt = [this](ViewComment &comment) {
                comment.Like = m_likes.contains(comment.Id);
            }};
}

void DataSoureComment::announce(const CommentSubject &subject)
{
    m_subject = subject;
    m_all.follow(&m_begun);
}

void DataSoureComment::beginWith(const CommentSubject &subject)
{
    m_subject = subject;
    m_begun.setEmpty(true);
    m_unsent = std::make_shared<std::atomic<int>>(0);
    m_preview.Init({});
    m_likes.reset({int(FavoritesEnum::点赞), int(CollectionEnum::评论), subject.folder, "ViewCollect"});
}

void DataSoureComment::InitEmpty(const CommentSubject &subject)
{
    beginWith(subject);
    m_all.Init({});
}

void DataSoureComment::Init(const CommentSubject &subject)
{
    beginWith(subject);
    m_all.start({.cached = [subject] { return subject.readCopy(); },
                 .fetch =
                     [subject, unsent = m_unsent](int) {
                         const auto reply = HttpApi::GetViewComment(subject.collectionEnumId, subject.contentId);
                         if (reply && reply->Data)
                             *unsent = std::max(0, reply->Count - int(reply->Data->size()));
                         return Fetched(reply);
                     },
                 .store = [subject](const QList<ViewComment> &comments) { subject.writeCopy(comments); }});
    m_likes.load();
}

QString DataSoureComment::title() const
{
    const int count = m_all.backingCount() + *m_unsent;
    return count > 0 ? QStringLiteral("评论 %1").arg(count) : QStringLiteral("评论");
}

void DataSoureComment::OnGiveAlikeClick(qint64 commentId)
{
    if (Device::get().reach() == Device::None)
        EditorPages::showNoNetwork();
    else
        m_likes.toggle(commentId);
}

void DataSoureComment::OnClickAvatar(qint64 userId) { UserPage::open(this, userId); }

void DataSoureComment::OnPosterClick(qint64 commentId) { CommentRemove::offerFor(this, commentId); }

void DataSoureComment::add(const ViewComment &comment) { m_all.InsertData(m_postsOnTop ? 0 : m_all.TotalItemCount(), comment); }

void DataSoureComment::remove(qint64 commentId)
{
    const int index = m_all.indexOf([commentId](const ViewComment &comment) { return comment.Id == commentId; });
    if (index >= 0)
        m_all.RemoveData(index);
}

void DataSoureComment::SetCreatItemData(const ViewExperience &data, int index)
{
    ViewComment comment;
    comment.Id = data.ID;
    comment.UserId = data.UserID;
    comment.NickName = data.NickName;
    comment.HeaderImg = data.HeaderImg;
    comment.Content = data.Content;
    comment.CreateTime = data.CreateTime;
    m_all.ChangeData(index, comment);
    m_preview.update(m_all.backing());
}
