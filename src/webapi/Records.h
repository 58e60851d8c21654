/*
 * Describes the data of accounts, songs, works, subscriptions and rooms as plain structs, with the
 * numbers of their kinds and states as enumerations. Stored records extend BaseModel, while lists
 * and small requests are flat structs of their own. A reply wraps its payload in ReturnInfo,
 * beside a code and an optional user. Kinds and states are held as int, so a number without an
 * enumerator still fits and has to be expected. Member names stand again in the field macros, so
 * renaming or adding one means changing both.
 */
#pragma once
// The records that app and server exchange. A null QString, QByteArray or empty optional is JSON null.
#include "webapi/Json.h"

namespace QK::WebAPI::Client {

#ifndef Q_MOC_RUN // Qt's moc reads no Chinese identifiers
enum class FileTypeEnum { image = 1, score = 2, playwork = 3, video = 4, chat = 5 };
enum class SmsCodeTypeEnum { 注册 = 1, 找回密码 = 2, 注销用户 = 444 }; // nobody asks for 444: the password deletes an account
enum class GameTypeEnum { 走谱 = 1, 落点 = 2 };
// The four kinds are powers of two, but 全部 is not their union: 999 & 8 is 0. Test for it by
// equality, not by bits.
enum class FavoritesEnum { 点赞 = 1, 收藏 = 2, 关注 = 4, 订阅 = 8, 全部 = 999 };
// 用户, 学员 and 教师 have the same numbers as in UserTypeEnum. As 用户 is 0, a CollectionEnumId that
// nobody set reads as a user.
enum class CollectionEnum {
    用户 = 0,
    学员 = 10,
    教师 = 16,
    曲谱 = 20,
    练习 = 21,
    评论 = 22,
    弹奏 = 23,
    创作 = 24,
    视频 = 25,
    直播 = 26,
    全部 = 999
};
enum class UserTypeEnum { 用户 = 0, 学员 = 10, 教师 = 16, 培训机构 = 32, 代理商 = 100, 管理员 = 800, 全部 = 999 };
// Compare these as whole values. Some are powers of two, but 订阅中 is 800, which is 512 + 256 + 32,
// so a bit test would also find 禁止订阅 and 订阅关闭 in it.
enum class SubscribeStatusEnum {
    待审核 = 1,
    拒绝订阅 = 4,
    接受订阅 = 8,
    取消订阅 = 16,
    订阅关闭 = 32,
    订阅打开 = 64,
    重复订阅 = 128,
    禁止订阅 = 256,
    订阅中 = 800,
    审核过期 = 997,
    订阅过期 = 998,
    全部 = 999
};
// Month, quarter, half-year and year are lengths in days, so 年 is 365 and not twice 180.
enum class SubscribeTypeEnum { 体验课 = 1, 月 = 30, 季 = 90, 半年 = 180, 年 = 365, 全部 = 999 };
// 20 means 已批改 here but 未批改 in HomeWorkStatus, so a cast between the two would turn marked work
// into unmarked.
enum class HomeWorkStatusEnum { 未提交 = 1, 已提交 = 2, 未批改 = 10, 已批改 = 20, 全部 = 999 };
// The first three levels agree with PlayerLevelEnum; 4 is 专业 for a song and 高手 for a player.
enum class MusicLevelEnum { 初级 = 1, 中级 = 2, 高级 = 3, 专业 = 4, 全部 = 999 };
enum class PlayerLevelEnum { 初级 = 1, 中级 = 2, 高级 = 3, 高手 = 4, 全部 = 999 };
enum class SearchTypeEnum { 收藏 = 1, 标签 = 2, 查询 = 3, 用户 = 4, 全部 = 999 };
#endif

struct BaseModel {
    // 64 bits wide, whereas the base record in the namespace Older has an int named ID.
    qint64 Id = 0;
    QDateTime CreateTime, UpdateTime;
    int Enable = 0, Deleted = 0;
    QK_FIELDS(Id, CreateTime, UpdateTime, Enable, Deleted)
};

/// An account and its profile.
struct BaseUser : BaseModel {
    QString OpenID, UnionID, UserName, RealName, Title, Telephone, Password, NickName, HeaderImg, HeaderThumImg;
    int Sex = 0, Age = 0;
    QString Address;
    QDateTime Birthday;
    QString Summary, DetailsImg, CoverImg, VideoUrl;
    int Teacher = 0;
    QK_FIELDS_ON(BaseModel, OpenID, UnionID, UserName, RealName, Title, Telephone, Password, NickName, HeaderImg, HeaderThumImg,
                 Sex, Age, Address, Birthday, Summary, DetailsImg, CoverImg, VideoUrl, Teacher)
};

// Pupils and teachers share this one record, where Older has PianoUser and PianoTeacher. Numbers
// that don't concern an account simply stay 0, so a 0 doesn't tell which kind it is.
struct User : BaseUser {
    int IDS = 0, Duration = 0, WeekDuration = 0, MonthDuration = 0, Experience = 0, Level = 0, LevelExp = 0, Achievement = 0,
        CreativeCount = 0, PublishCount = 0, OpenExperience = 0, MonthPrice = 0, SeasonDiscount = 0, HalfYearDiscount = 0,
        YearDiscount = 0;
    QString Organization;
    int SubscribeCount = 0, SubscribeOpen = 0, Uncorrected = 0;
    QK_FIELDS_ON(BaseUser, IDS, Duration, WeekDuration, MonthDuration, Experience, Level, LevelExp, Achievement, CreativeCount,
                 PublishCount, OpenExperience, MonthPrice, SeasonDiscount, HalfYearDiscount, YearDiscount, Organization,
                 SubscribeCount, SubscribeOpen, Uncorrected)
};

/// The envelope of every reply. Code 0: done; any other: refused, Msg says why.
template <class T> struct ReturnInfo {
    int Code = 0;
    QString Msg;
    // Empty when the reply has no user, which is not the same as a User with Id 0.
    std::optional<User> PAUser;
    QString Token;
    int PageCount = 0, Count = 0;
    // Code and Data are independent members: a reply with Code 0 can still have no Data, so test
    // both before reading it.
    std::optional<T> Data;
    QK_FIELDS(Code, Msg, PAUser, Token, PageCount, Count, Data)
};

struct LoginUser {
    // A text left unset is null and one set to "" is empty; the two differ in JSON, so leave unset
    // what isn't meant to be sent as a value.
    QString Password, Telephone, OldPass;
    QK_FIELDS(Password, Telephone, OldPass)
};

struct QualificationAudit : BaseModel {
    qint64 UserId = 0;
    // Audit is a text here; in ViewSubscribeLog it is a number from SubscribeStatusEnum.
    QString VideoUrl, CertificateUrl, StudyWorkExperience, Audit;
    QK_FIELDS_ON(BaseModel, UserId, VideoUrl, CertificateUrl, StudyWorkExperience, Audit)
};

// Wraps a single text so that it can be sent as a record with a named field.
struct PostString {
    QString Pstr;
    QK_FIELDS(Pstr)
};

struct PageTablePara {
    int page = 0, limit = 0;
    QString SearchParams;
    QK_FIELDS(page, limit, SearchParams)
};

struct UploadFile : BaseModel {
    // Not the inherited Id: the two names differ only in case and both are fields of the record,
    // so take care which one you read.
    int ID = 0;
    qint64 UserId = 0, Size = 0;
    QString Path, SourcePath, Hash;
    int FileType = 0, SecretCode = 0;
    QK_FIELDS_ON(BaseModel, ID, UserId, Size, Path, SourcePath, Hash, FileType, SecretCode)
};

/// A song of the catalogue. A file lies at MusicPath followed directly by one of the file fields.
struct Music : BaseModel {
    QString Title;
    // StartTime and EndTime are plain numbers here, unlike those of LiveRoom and the practice
    // rooms, which are dates with times.
    int Year = 0, StartTime = 0, EndTime = 0;
    // Nothing is put between path and file: "a/b/" and "c.xml" give "a/b/c.xml", while "a/b" would
    // give "a/bc.xml".
    QString Composer, MusicPath, Poster, MusicXML, MusicXML_CMP, MusicText, MusicText_CMP;
    int SecretCode = 0;
    QString AudioPath, VideoPath, LowVideoPath;
    int Level = 0;
    QString BaseType, Tags;
    int Like = 0, Favorites = 0, PlayCount = 0;
    QString SID, MusicPDF, MusicSIB;
    qint64 CreateUserId = 0, UpdateUserId = 0;
    QK_FIELDS_ON(BaseModel, Title, Year, StartTime, EndTime, Composer, MusicPath, Poster, MusicXML, MusicXML_CMP, MusicText,
                 MusicText_CMP, SecretCode, AudioPath, VideoPath, LowVideoPath, Level, BaseType, Tags, Like, Favorites, PlayCount,
                 SID, MusicPDF, MusicSIB, CreateUserId, UpdateUserId)
};

struct TextBooks {
    QString Name;
    // No list at all and an empty list are different values; test the optional before going
    // through it.
    std::optional<QList<QString>> Chapter;
    QK_FIELDS(Name, Chapter)
};

struct Catalog : BaseModel {
    qint64 UserId = 0;
    QString Name;
    int CollectionEnumId = 0;
    QK_FIELDS_ON(BaseModel, UserId, Name, CollectionEnumId)
};

/// One like, favourite, follow or subscription of a user.
struct Collection : BaseModel {
    qint64 UserId = 0;
    // FavoritesEnumId says what was done and CollectionEnumId to what kind of thing. If user 7
    // follows teacher 9, they are 4 and 16, and ContentId is 9.
    int FavoritesEnumId = 0, CollectionEnumId = 0;
    // An id has a meaning only together with CollectionEnumId: the same number can be a song under
    // 20 and a work under 24.
    qint64 ContentId = 0, CatalogId = 0;
    QK_FIELDS_ON(BaseModel, UserId, FavoritesEnumId, CollectionEnumId, ContentId, CatalogId)
};

/// How a user stands to others.
struct UserCounts {
    // These three describe the user alone, but Mine depends on who asks, so don't reuse a
    // UserCounts after a change of account.
    int Follows = 0, Fans = 0, Likes = 0;
    int Mine = 0; ///< the caller's own follow and like of this user
    QK_FIELDS(Follows, Fans, Likes, Mine)
};

// Brings the name and picture to show along with UserId, so a list of comments needs no second
// call for them. It doesn't extend BaseModel and so has no UpdateTime, Enable or Deleted.
struct ViewComment {
    int IDS = 0;
    qint64 Id = 0, UserId = 0;
    QString NickName, HeaderImg, Title, Content;
    int CollectionEnumId = 0;
    qint64 ContentId = 0;
    int Like = 0;
    QDateTime CreateTime;
    int CommentCount = 0;
    QK_FIELDS(IDS, Id, UserId, NickName, HeaderImg, Title, Content, CollectionEnumId, ContentId, Like, CreateTime, CommentCount)
};

struct ViewRank {
    int IDS = 0;
    // Spelled UserID here and UserId in PlayInfo and others; the field macro takes the spelling as
    // it stands.
    qint64 UserID = 0;
    QString NickName, HeaderImg;
    int Duration = 0, Grades = 0;
    QString Organization;
    QK_FIELDS(IDS, UserID, NickName, HeaderImg, Duration, Grades, Organization)
};

struct PlayInfo : BaseModel {
    qint64 UserId = 0, MusicId = 0;
    // GameTypeEnum has no 0, so a fresh PlayInfo is of neither kind until GameTypeId is set.
    int GameTypeId = 0, Duration = 0, Grades = 0, Grades_1 = 0, Grades_2 = 0, Grades_3 = 0, Grades_4 = 0, Grades_5 = 0;
    QString Score;
    int ScoreModelId = 0;
    // A text, while CreativeCenter holds its play data as bytes in PlayData_B.
    QString PlayData;
    int SecretCode = 0, Like = 0;
    QK_FIELDS_ON(BaseModel, UserId, MusicId, GameTypeId, Duration, Grades, Grades_1, Grades_2, Grades_3, Grades_4, Grades_5,
                 Score, ScoreModelId, PlayData, SecretCode, Like)
};

/// A work with its play data, as its owner edits and publishes it.
struct CreativeCenter : BaseModel {
    int IDS = 0;
    qint64 UserId = 0;
    QByteArray PlayData_B;
    QString PlayFilePath;
    // Nothing in this struct ties PlayDataLength to PlayData_B; whoever replaces the bytes sets
    // the length too.
    int PlayDataLength = 0, SecretCode = 0;
    QString HeadLine, PY, PYJX, PosterImg;
    int Duration = 0, PlayCount = 0;
    QString Tags, Address;
    int Published = 0;
    QDateTime PublishTime;
    qint64 CatalogId = 0;
    int Hot = 0, Like = 0, Favorites = 0, VideoTime = 0;
    /// The video's time at which the keys' time 0 falls; may be negative. On the server it is in milliseconds. In a draft it
    /// is whole milliseconds times 1000, and publishing divides it by 1000.
    int VideoOffset = 0;
    qint64 VideoId = 0;
    QString VideoUrl;
    int CommentCount = 0;
    QK_FIELDS_ON(BaseModel, IDS, UserId, PlayData_B, PlayFilePath, PlayDataLength, SecretCode, HeadLine, PY, PYJX, PosterImg,
                 Duration, PlayCount, Tags, Address, Published, PublishTime, CatalogId, Hot, Like, Favorites, VideoTime,
                 VideoOffset, VideoId, VideoUrl, CommentCount)

    /// A copy for publishing: all but PY, PYJX and Hot.
    CreativeCenter forPublishing() const
    {
        // VideoOffset is copied as it stands, so dividing it is still up to the caller: a draft's
        // -1500000 stays that in the copy, and the server expects -1500.
        CreativeCenter copy = *this;
        // Null and not "", so both are JSON null. The work itself keeps its texts, since only the
        // copy is changed.
        copy.PY = copy.PYJX = QString();
        copy.Hot = 0;
        return copy;
    }
};

/// A published work with its author, as the square lists it.
struct ViewCreativeCenter {
    // Shares no base with CreativeCenter, and some names differ, such as PlaybackTimes for
    // PlayCount and CatalogID for CatalogId. Copying from one to the other therefore goes member
    // by member.
    qint64 Id = 0, UserId = 0;
    QString HeadLine, NickName, HeaderImg;
    int Sex = 0, Age = 0;
    QDateTime Birthday;
    int PublishCount = 0;
    QString Summary, PosterImg;
    int Duration = 0, PlaybackTimes = 0, Like = 0, Published = 0;
    QDateTime PublishTime;
    int CatalogID = 0, Hot = 0, IDS = 0;
    QK_FIELDS(Id, UserId, HeadLine, NickName, HeaderImg, Sex, Age, Birthday, PublishCount, Summary, PosterImg, Duration,
              PlaybackTimes, Like, Published, PublishTime, CatalogID, Hot, IDS)
};

/// A pupil's subscription to a teacher. Names and picture are those of the other one.
struct ViewSubscribe {
    qint64 ID = 0, UserID = 0, TeacherID = 0;
    // The enumeration has no 0, so a Status of 0 means that none has been set.
    int GroupID = 0, Status = 0; // SubscribeStatusEnum
    QDateTime Expires;
    // For a subscription of pupil 7 to teacher 9, the teacher sees the pupil's name here and the
    // pupil the teacher's. UserID and TeacherID don't change with the viewer.
    QString RealName, NickName, HeaderImg;
    int Sex = 0, Age = 0;
    QString Remark;
    QDateTime CreateTime, UpdateTime;
    QK_FIELDS(ID, UserID, TeacherID, GroupID, Status, Expires, RealName, NickName, HeaderImg, Sex, Age, Remark, CreateTime,
              UpdateTime)
};

/// A pupil's application for a subscription.
struct ViewSubscribeLog {
    qint64 ID = 0, UserID = 0, TeacherID = 0;
    // An application for a month that still waits has Audit 1 and Duration 30. Duration is the
    // length asked for, not a time played as in PlayInfo.
    int Audit = 0;    // SubscribeStatusEnum
    int Duration = 0; // SubscribeTypeEnum
    QString RealName, NickName, HeaderImg;
    int Sex = 0, Age = 0;
    QDateTime CreateTime, UpdateTime;
    int IDS = 0;
    QK_FIELDS(ID, UserID, TeacherID, Audit, Duration, RealName, NickName, HeaderImg, Sex, Age, CreateTime, UpdateTime, IDS)
};

struct Video : BaseModel {
    qint64 UserId = 0;
    QString LocalPath;
    qint64 Size = 0;
    QDateTime LocalUploadTime;
    // LocalStatus and Status are separate states, each with an upload time of its own, so one
    // can't stand for the other.
    QString LocalStatus, FileId, MediaUrl, CoverUrl, RequestId;
    QDateTime TVodUploadTime;
    QString Status;
    QK_FIELDS_ON(BaseModel, UserId, LocalPath, Size, LocalUploadTime, LocalStatus, FileId, MediaUrl, CoverUrl, RequestId,
                 TVodUploadTime, Status)
};

struct LiveRoom : BaseModel {
    qint64 UserId = 0;
    QString Title, Profile;
    int Clout = 0;
    QString CoverImg;
    int Online = 0, MaxOnline = 0;
    // Useful only together with TcpPort, which is 0 until it is set.
    QString TcpIp; // the relay for the host's piano keys
    int TcpPort = 0;
    QString Password, Status;
    QDateTime StartTime, EndTime;
    QString Key1, Key2, Key3, Key4;
    int Like = 0, IDS = 0;
    QK_FIELDS_ON(BaseModel, UserId, Title, Profile, Clout, CoverImg, Online, MaxOnline, TcpIp, TcpPort, Password, Status,
                 StartTime, EndTime, Key1, Key2, Key3, Key4, Like, IDS)
};

struct DriverConfig : BaseModel {
    QString Mac, Config;
    qint64 UserId = 0;
    QK_FIELDS_ON(BaseModel, Mac, Config, UserId)
};

struct Firmware {
    quint8 PianoType = 0;
    // Version 2.5 is 2 * 256 + 5 = 517. Plain comparison puts versions in order, as 1.255 is 511
    // and 2.0 is 512, provided that the minor part stays below 256.
    quint16 Version = 0; // major << 8 | minor
    QString DownUrl, UpdateInfo;
    QK_FIELDS(PianoType, Version, DownUrl, UpdateInfo)
};

struct PracticerRoom : BaseModel {
    qint64 UserId = 0;
    QString GroupId, Title, Profile;
    int Clout = 0;
    QString CoverImg;
    int Online = 0, MaxOnline = 0;
    QDateTime StartTime, EndTime; // the daily window
    QString Status;
    QK_FIELDS_ON(BaseModel, UserId, GroupId, Title, Profile, Clout, CoverImg, Online, MaxOnline, StartTime, EndTime, Status)
};

struct PracticerRoomHistory : BaseModel {
    int IDS = 0;
    qint64 UserId = 0;
    QString GroupId;
    // The room that this entry belongs to; the inherited Id is that of the entry. Title, Profile
    // and the other members are copies, so changing a PracticerRoom doesn't change them.
    qint64 Practicer_Room_Id = 0;
    QString Title, Profile;
    int Clout = 0;
    QString CoverImg;
    int Online = 0, MaxOnline = 0;
    QDateTime StartTime, EndTime;
    QString Status;
    QK_FIELDS_ON(BaseModel, IDS, UserId, GroupId, Practicer_Room_Id, Title, Profile, Clout, CoverImg, Online, MaxOnline,
                 StartTime, EndTime, Status)
};

struct PracticerRecord : BaseModel {
    int IDS = 0;
    qint64 UserId = 0;
    QString GroupId;
    // Points to both levels: for entry 40 of room 3, Practicer_Room_Id is 3 and
    // Practicer_Room_History_Id is 40. Set them as a pair, since nothing here checks that the
    // entry belongs to the room.
    qint64 Practicer_Room_Id = 0, Practicer_Room_History_Id = 0;
    int key_count = 0, practicer_time = 0;
    QString key_cachepath, key_filepath;
    int SecretCode = 0;
    QDateTime StartTime, EndTime;
    QString Status;
    QK_FIELDS_ON(BaseModel, IDS, UserId, GroupId, Practicer_Room_Id, Practicer_Room_History_Id, key_count, practicer_time,
                 key_cachepath, key_filepath, SecretCode, StartTime, EndTime, Status)
};

}
