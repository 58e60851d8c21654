#pragma once
#include "webapi/ExcelAccess.h"

/// A reply to a comment. It is stored like a CommentReviewData.
struct ReplyComData {
    int IDS = 0; // place in a shown list; not stored
    int ID = 0, TypeID = 0, contentID = 0;
    QString title;
    int collectType = 0;
    QString userid, userhead, userNickName, content;
    int liked = 0;
    QString HeadPath, Creatime;
    int ReplyGive = 0; // 1 when the user has liked it
    QK_FIELDS(ID, TypeID, contentID, title, collectType, userid, userhead, userNickName, content, liked, HeadPath, Creatime,
              ReplyGive)
    static constexpr auto &Headers = CommentReviewData::Headers;
};
