// Friendships, which always hold both ways, and the requests that lead to them.
#include "Office.h"

namespace messaging {

namespace {

constexpr int MaxFriends = 3000, MaxListedRequests = 100;

struct FriendRow : im::Profile {
    QString remark;
    int isFriend = 0;
    QK_FIELDS_ON(im::Profile, remark, isFriend)
    im::FriendProfile record() const { return {*this, remark, isFriend != 0}; }
};

struct RequestRow : im::Profile {
    QString wording, remark;
    qint64 time = 0;
    QK_FIELDS_ON(im::Profile, wording, remark, time)
    im::Pendency record() const { return {*this, wording, time}; }
};

constexpr const char *RequestsOfUser =
    "SELECT id, nickName, face, signature, wording, remark, time FROM requests JOIN users ON id = sender WHERE user = ? ";

std::optional<RequestRow> findRequest(Office &office, const QString &receiver, const QString &sender)
{
    return office.db.first<RequestRow>(RequestsOfUser + QByteArray("AND sender = ?"), receiver, sender);
}

void accept(Office &office, const QString &receiver, const RequestRow &asked, const QString &remark)
{
    dropRequest(office, receiver, asked.id);
    befriend(office, receiver, asked.id, remark);
    befriend(office, asked.id, receiver, asked.remark);
}

QJsonValue addFriend(Office &office, const Request &request)
{
    const QString other = request.text(u"id"), wording = request.text(u"wording", 200), remark = request.text(u"remark");
    if (!userExists(office, other))
        throw Refused{im::NoSuchUser, QStringLiteral("no such user")};
    if (other == request.user)
        throw Refused{im::BadParameter, QStringLiteral("can't befriend oneself")};
    if (friendProfile(office, request.user, other).isFriend)
        throw Refused{im::AlreadyFriends, QStringLiteral("friends already")};
    if (const auto theirs = findRequest(office, request.user, other)) {
        accept(office, request.user, *theirs, remark);
        return true;
    }
    office.db.run("INSERT OR REPLACE INTO requests VALUES (?, ?, ?, ?, ?)", other, request.user, wording, remark, office.nowMs());
    office.tell(other, "request", {{"request", api::toJson(findRequest(office, other, request.user)->record())}});
    return false;
}

QJsonValue answerRequest(Office &office, const Request &request)
{
    const auto asked = findRequest(office, request.user, request.text(u"id"));
    if (!asked)
        throw Refused{im::NoSuchRequest, QStringLiteral("no such request")};
    if (request.body[u"accept"].toBool())
        accept(office, request.user, *asked, {});
    else
        dropRequest(office, request.user, asked->id);
    return {};
}

QJsonValue setRemark(Office &office, const Request &request)
{
    const QString other = request.text(u"id");
    if (!office.db.run("UPDATE friends SET remark = ? WHERE user = ? AND friend = ?", request.text(u"remark"), request.user,
                       other))
        throw Refused{im::BadParameter, QStringLiteral("not a friend")};
    office.tell(request.user, "friendChanged", {{"friend", api::toJson(friendProfile(office, request.user, other))}});
    tellConversation(office, request.user, im::Conv::user(other));
    return {};
}

template <class Row> QJsonValue recordsOf(const QList<Row> &rows)
{
    QJsonArray records;
    for (const Row &row : rows)
        records += api::toJson(row.record());
    return records;
}

}

im::FriendProfile friendProfile(Office &office, const QString &user, const QString &other)
{
    const auto row = office.db.first<FriendRow>(R"(
        SELECT id, nickName, face, signature, remark, friend IS NOT NULL AS isFriend
        FROM users LEFT JOIN friends ON user = ? AND friend = id WHERE id = ?)",
                                                user, other);
    return row ? row->record() : im::FriendProfile{{other}};
}

void befriend(Office &office, const QString &user, const QString &other, const QString &remark)
{
    if (office.db.value<int>("SELECT COUNT(*) FROM friends WHERE user = ?", user) >= MaxFriends)
        throw Refused{im::LimitReached, QStringLiteral("too many friends")};
    office.db.run("INSERT INTO friends VALUES (?, ?, ?)", user, other, remark);
    office.tell(user, "friendAdded", {{"friend", api::toJson(friendProfile(office, user, other))}});
    tellConversation(office, user, im::Conv::user(other));
}

void unfriend(Office &office, const QString &user, const QString &other)
{
    for (const auto &[one, theOther] : {std::pair(user, other), std::pair(other, user)})
        if (office.db.run("DELETE FROM friends WHERE user = ? AND friend = ?", one, theOther)) {
            office.tell(one, "friendDeleted", {{"id", theOther}});
            tellConversation(office, one, im::Conv::user(theOther));
        }
}

void dropRequest(Office &office, const QString &receiver, const QString &sender)
{
    if (office.db.run("DELETE FROM requests WHERE user = ? AND sender = ?", receiver, sender))
        office.tell(receiver, "requestDeleted", {{"id", sender}});
}

void addFriends(Office &office)
{
    auto &db = office.db;
    db.run("CREATE TABLE IF NOT EXISTS friends (user TEXT, friend TEXT, remark TEXT, PRIMARY KEY (user, friend))");
    db.run(R"(CREATE TABLE IF NOT EXISTS requests (
        user TEXT, sender TEXT, wording TEXT, remark TEXT, time INTEGER, PRIMARY KEY (user, sender)))");
    using enum Office::Kind;
    office.on("friends", Read, [&db](const Request &request) {
        return recordsOf(db.list<FriendRow>(
            "SELECT id, nickName, face, signature, remark, 1 AS isFriend FROM friends JOIN users ON id = friend WHERE user = ?",
            request.user));
    });
    office.on("user", Read, [&office](const Request &request) {
        if (!userExists(office, request.text(u"id")))
            throw Refused{im::NoSuchUser, QStringLiteral("no such user")};
        return api::toJson(friendProfile(office, request.user, request.text(u"id")));
    });
    office.on("requests", Read, [&db](const Request &request) {
        return recordsOf(
            db.list<RequestRow>(RequestsOfUser + QByteArray("ORDER BY time DESC LIMIT ?"), request.user, MaxListedRequests));
    });
    office.on("addFriend", Write, std::bind_front(addFriend, std::ref(office)));
    office.on("answerRequest", Write, std::bind_front(answerRequest, std::ref(office)));
    office.on("remark", Write, std::bind_front(setRemark, std::ref(office)));
    office.on("deleteFriend", Write, [&office](const Request &request) {
        unfriend(office, request.user, request.text(u"id"));
        return QJsonValue();
    });
}

}
