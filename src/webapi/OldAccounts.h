/*
 * Plain data types without behaviour. BaseModel gives records an id, times and two flags; BaseUser
 * adds the profile, and PianoUser and PianoTeacher extend it for two kinds of account. Replies
 * follow the same pattern: ReturnInfo adds an optional user and optional data to the members of
 * ReturnBase. Each struct repeats its member names in its field macro, so a new member has to be
 * entered in both places.
 */
#pragma once
// Accounts, replies and enumerations of an older server, beside those of OldRecords.h. They travel nowhere. Their names are
// also those of today's records, so they have a namespace of their own.
#include "webapi/OldRecords.h"

namespace Older {

struct ReturnBase {
    int Code = 0;
    QString Msg, Token;
    int Count = 0;
    QK_FIELDS(Code, Msg, Token, Count)
};

// Both payloads are optional: an empty one differs from a record full of zeros, so test it before
// reading. The user's type is a parameter, since PianoUser and PianoTeacher are separate types.
template <class TUser, class TData> struct ReturnInfo : ReturnBase {
    std::optional<TUser> User;
    std::optional<TData> Data;
    QK_FIELDS_ON(ReturnBase, User, Data)
};

struct BaseModel {
    int ID = 0;
    QDateTime CreateTime, UpdateTime;
    int Enable = 0, Deleted = 0;
    QK_FIELDS(ID, CreateTime, UpdateTime, Enable, Deleted)
};

struct BaseUser : BaseModel {
    QString OpenID, UnionID, UserName, RealName, Label;
    int NewStar = 0, Master = 0;
    QString Telephone, Password, NickName, HeaderImg;
    int Sex = 0, Age = 0;
    QString Address;
    QDateTime Birthday;
    int Liked = 0;
    QString Summary, DetailsImg, CoverImg, VideoUrl;
    int PublishCount = 0;
    QK_FIELDS_ON(BaseModel, OpenID, UnionID, UserName, RealName, Label, NewStar, Master, Telephone, Password, NickName, HeaderImg,
                 Sex, Age, Address, Birthday, Liked, Summary, DetailsImg, CoverImg, VideoUrl, PublishCount)
};

struct PianoUser : BaseUser {
    int Duration = 0, WeekDuration = 0, MonthDuration = 0, Experience = 0, Level = 0, LevelExp = 0, Achievement = 0,
        CreativeCount = 0;
    QK_FIELDS_ON(BaseUser, Duration, WeekDuration, MonthDuration, Experience, Level, LevelExp, Achievement, CreativeCount)
};

struct PianoTeacher : BaseUser {
    QString AuditStatus;
    int OpenExperience = 0, MonthPrice = 0, SeasonDiscount = 0, HalfYearDiscount = 0, YearDiscount = 0;
    QString Organization;
    int SubscribeCount = 0, SubscribeOpen = 0, Uncorrected = 0;
    QK_FIELDS_ON(BaseUser, AuditStatus, OpenExperience, MonthPrice, SeasonDiscount, HalfYearDiscount, YearDiscount, Organization,
                 SubscribeCount, SubscribeOpen, Uncorrected)
};

/// A comment.
struct Experience : BaseModel {
    int UserID = 0, UserType = 0, CollectType = 0, ContentID = 0;
    QString Title, Content;
    int Liked = 0;
    QK_FIELDS_ON(BaseModel, UserID, UserType, CollectType, ContentID, Title, Content, Liked)
};

/// A teacher's group.
struct GroupInfo : BaseModel {
    int TeacherID = 0;
    QString GroupName;
    int UserCount = 0;
    QK_FIELDS_ON(BaseModel, TeacherID, GroupName, UserCount)
};

struct Region {
    QString Name, Area;
    QK_FIELDS(Name, Area)
};
// Holds one Region by value, so a province with three cities takes three Province objects.
struct Province {
    QString Name;
    Region City;
    QK_FIELDS(Name, City)
};

#ifndef Q_MOC_RUN // Qt's moc reads no Chinese identifiers
// The numbers differ from SubscribeStatusEnum: 订阅中 is 80 here and 800 there, so convert by name
// and not by a cast.
enum class SubscribeStatus { 待审核 = 1, 拒绝订阅 = 4, 接受订阅 = 8, 订阅中 = 80, 审核过期 = 997, 订阅过期 = 998, 全部 = 999 };
enum class SubscribeType { 体验课 = 1, 月 = 30, 季 = 90, 半年 = 180, 年 = 365, 全部 = 999 };
enum class SubscribeOpenStatus { 订阅关闭 = 0, 订阅打开 = 1, 重复订阅 = 30, 禁止订阅 = 40, 全部 = 999 };
// 学员用户 is 1 here, while UserTypeEnum has 10 for 学员; 800 and 999 agree.
enum class UserType { 学员用户 = 1, 教师用户 = 2, 机构用户 = 3, 管理用户 = 800, 全部 = 999 };
enum class MusicLevel { 初级 = 1, 中级 = 2, 高级 = 3, 高手 = 4 };
#endif

}
