#pragma once
// The records that the app and the messaging service exchange. See docs/messaging.md.
#include "webapi/Json.h"

#include <QHashFunctions>

#include <type_traits>

namespace im {

template <class E>
    requires std::is_enum_v<E>
QJsonValue toJson(E value)
{
    return int(value);
}
template <class E>
    requires std::is_enum_v<E>
bool fromJson(const QJsonValue &json, E &value)
{
    value = E(json.toInt());
    return json.isDouble() || json.isNull();
}

/// The result codes. Those below 7000 are the client's own.
enum Code {
    Ok = 0,
    NoSuchReceiver = 6011,
    TimedOut = 6012, ///< no answer came: the request may or may not have been served
    NotSignedIn = 6014,
    UploadFailed = 6016,
    SignedInElsewhere = 6208,
    NotAllowed = 10007,
    NoSuchGroup = 10010,
    CannotJoin = 10015, ///< there is no such group to join
    GroupIdTaken = 10021,
    BadRequest = 20001,
    TooFast = 20002,
    TooLong = 20003,
    ServiceFault = 20005,
    BadParameter = 30001,
    NoSuchUser = 30003,
    LimitReached = 30010,
    AlreadyFriends = 30015,
    NoSuchRequest = 30614,
};

/// What comes back for a request. True when it succeeded; only then does `data` mean anything.
template <class T> struct Answer {
    int code = Ok;
    QString desc;
    T data{};
    explicit operator bool() const { return code == Ok; }
};
struct Nothing {
    template <class Self, class Visit> static void eachField(Self &, Visit &&) {}
};

/// `face`, like every file location here, is a path on the web server: see HttpApi::resolve.
struct Profile {
    QString id, nickName, face, signature;
    bool operator==(const Profile &) const = default;
    QK_FIELDS(id, nickName, face, signature)
};

enum class ConvType { C2C = 1, Group = 2 };

/// A conversation: the other user's id or the group's. A live room's group has the same id as its anchor.
struct Conv {
    ConvType type = ConvType::C2C;
    QString id;
    static Conv user(const QString &id) { return {ConvType::C2C, id}; }
    static Conv group(const QString &id) { return {ConvType::Group, id}; }
    bool isGroup() const { return type == ConvType::Group; }
    bool operator==(const Conv &) const = default;
    QK_FIELDS(type, id)
};
inline size_t qHash(const Conv &conv, size_t seed = 0) { return qHashMulti(seed, int(conv.type), conv.id); }

enum class ElemType { None = 0, Image = 1, Sound = 2, Custom = 3, File = 4, Video = 9 };

/// The one thing that a message carries.
struct Element {
    ElemType type = ElemType::None;
    QString data;        ///< Custom: the envelope, see ToolBox::customMessage
    QString url;         ///< the file. In a received message a path on our web server, or empty
    QString thumbUrl;    ///< Image: a small copy. Video: its first frame. Checked like `url`
    QString name;        ///< File: as the sender called it
    QString title;       ///< File that is a shared work: the work's own
    qint64 size = 0;     ///< of the file, in bytes
    int durationSec = 0; ///< Sound, Video
    int width = 0, height = 0;
    /// Files on this device that a send uploads as `url` and `thumbUrl`. They never travel.
    QString localPath, localThumbPath;
    QK_FIELDS(type, data, url, thumbUrl, name, title, size, durationSec, width, height)
};

struct Message {
    qint64 id = 0;    ///< given by the service and rising with time; 0 while unsent and for an online-only message
    QString clientId; ///< given by the sender; the same in the message as it was sent, its answer, its event and the history
    Conv conv;        ///< as this user sees it
    Profile sender;
    qint64 timeMs = 0; ///< the service's clock, since 1970 UTC
    Element element;
    bool onlineOnly = false; ///< reaches those who are connected now, and is never stored
    QK_FIELDS(id, clientId, conv, sender, timeMs, element, onlineOnly)
};

/// A row of the conversation list. It begins with a first message or with joining a chat group; live groups have none.
struct Conversation {
    Conv conv;
    QString showName, face; ///< the friend's remark or the nickname; the group's name
    int unread = 0;
    Message lastMessage; ///< only a time where nothing was said yet, and not even that once the user is out of the group
    QK_FIELDS(conv, showName, face, unread, lastMessage)
};
enum class ConvEventKind { Added = 0, Deleted = 1, Updated = 2 };

struct FriendProfile {
    Profile profile;
    QString remark;
    bool isFriend = false;
    QString showName() const { return remark.isEmpty() ? profile.nickName : remark; }
    QK_FIELDS(profile, remark, isFriend)
};

/// A friend request that waits for this user's answer.
struct Pendency {
    Profile from;
    QString wording;
    qint64 timeMs = 0;
    QK_FIELDS(from, wording, timeMs)
};

enum class GroupType { Chat = 0, Live = 4 };
enum class Role { None = 0, Member = 200, Admin = 300, Owner = 400 };
enum class GroupReport { Dissolved = 5, Created = 6, Invited = 7, Left = 8 };

struct Group {
    QString id;
    GroupType type = GroupType::Chat;
    QString name, face, introduction, notification;
    QString ownerId; ///< this and the following are filled by the service
    Role myRole = Role::None;
    int memberCount = 0;
    QK_FIELDS(id, type, name, face, introduction, notification, ownerId, myRole, memberCount)
};

/// The fields of a group that are to change.
struct GroupChange {
    QString id;
    std::optional<QString> name, face, introduction, notification;
    QK_FIELDS(id, name, face, introduction, notification)
};

struct JoinedGroups {
    QList<Group> groups;
    int GroupMaxID = 0; ///< the highest number of a chat group that this user has ever made, dissolved ones included
    QK_FIELDS(groups, GroupMaxID)
};

struct Member {
    Profile profile;
    Role role = Role::Member;
    qint64 joinTimeMs = 0; ///< no two members of a group have the same
    QK_FIELDS(profile, role, joinTimeMs)
};

}
