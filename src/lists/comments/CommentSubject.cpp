#include "lists/comments/CommentSubject.h"

#include "account/RecordCache.h"
#include "engine/Guarded.h"
#include "webapi/SerializeDataManager.h"

CommentSubject CommentSubject::ofWork(qint64 workId)
{
    return {int(QK::WebAPI::Client::CollectionEnum::创作), workId, recordFolder()};
}

std::optional<CommentSubject::Comments> CommentSubject::readCopy() const
{
    return SerializeDataManager::LoadOrSetAside<Comments>(folder, QString::number(contentId));
}

void CommentSubject::writeCopy(const Comments &comments) const
{
    SerializeDataManager::SaveData(folder, QString::number(contentId), comments);
}

void CommentSubject::changeCopy(const std::function<void(Comments &)> &change) const
{
    if (auto comments = readCopy()) {
        change(*comments);
        guarded("comments", [&] { writeCopy(*comments); }); // the server has the change: a full disk doesn't undo it
    }
}
