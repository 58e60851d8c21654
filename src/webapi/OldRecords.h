#pragma once
// Records of an older server that some screens still use as their own shapes. They travel nowhere.
#include "webapi/Records.h"

/// An entry of the course screens: a textbook, a chapter or a song.
struct Datas {
    QString BaseType, Tages;
    int Parents = 0;
    QString Title, path;
    qint64 ID = 0;
    QString MID;
    int Secode = 0; // key slot
    QK::WebAPI::Client::Music Musics;
    QK_FIELDS(BaseType, Tages, Parents, Title, path, ID, MID, Secode, Musics)
};

/// A reply to a comment.
struct ViewExperience {
    int IDS = 0, ID = 0, UserID = 0;
    QString NickName, HeaderImg, Title, Content;
    int CollectType = 0, ContentID = 0, Liked = 0;
    QDateTime CreateTime;
    QK_FIELDS(IDS, ID, UserID, NickName, HeaderImg, Title, Content, CollectType, ContentID, Liked, CreateTime)
};

#ifndef Q_MOC_RUN // Qt's moc reads no Chinese identifiers
/// Not the values of HomeWorkStatusEnum.
enum class HomeWorkStatus { 未提交 = 1, 已提交 = 2, 未批改 = 20, 已批改 = 21, 全部 = 999 };
#endif
