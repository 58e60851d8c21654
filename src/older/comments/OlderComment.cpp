/*
 * Keeps the comment that a row or page shows and hands it to QML as a map. show() and toggleLike()
 * both change the kept copy first and emit `changed` after, so that the map is read anew with the
 * new values.
 */
#include "older/comments/OlderComment.h"

#include "older/OwnFile.h"

QVariantMap OlderComment::shown() const
{
    return {{"avatar", m_avatar},
            {"nickname", m_comment.rev_userNickName},
            {"content", m_comment.rev_content},
            {"time", m_comment.rev_CreateTime},
            {"likes", m_comment.rev_liked},
            {"liked", m_comment.rev_GiveUser == "1"},
            {"canBeLiked", m_comment.rev_GiveUser == "0" || m_comment.rev_GiveUser == "1"}};
}

void OlderComment::show(const ReviewData &comment, const QString &avatar)
{
    m_avatar = ownFile(avatar);
    m_comment = comment;
    emit changed();
}

void OlderComment::toggleLike()
{
    const bool liked = m_comment.rev_GiveUser == "1";
    // A state such as "2" doesn't tell which way the count should go.
    if (!liked && m_comment.rev_GiveUser != "0")
        return;
    m_comment.rev_GiveUser = liked ? "0" : "1";
    m_comment.rev_liked += liked ? -1 : 1;
    emit changed();
}
