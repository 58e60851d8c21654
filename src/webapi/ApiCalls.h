#pragma once
// What the operations of HttpApi and its kin are made of: who is logged in, and one call of the web API with its log line.
// Only the files of these classes include it.
#include "base/Files.h"
#include "webapi/HttpApi.h"

#include <QUrl>

#include <concepts>
#include <mutex>

namespace QK::WebAPI::Client::calls {

using namespace Qt::StringLiterals;

struct State {
    std::mutex lock;
    QUrl base;
    HttpLimits limits;
    QString token;
    bool islogin = false;
    std::optional<User> pauser;
    QMap<QString, qsizetype> read; // chunks fetched of each running practice record
};

State &state();
QString currentToken();
// The user as the server reports him, unless somebody else has logged in since the question.
void keepUser(const QString &token, const std::optional<User> &user);

bool cancelled();
void log(const QString &line);
/// For a log: without what is secret in a path and its body.
QString shown(const QString &path);
QString shown(const QString &path, const QByteArray &body);

bool isAllowed(const QUrl &url);
QList<QByteArray> headers(const QString &token);

/// A call of the API, with the token that it was given.
HttpReply call(const QString &path, const QString &token, std::optional<QByteArray> json = {}, const QString &file = {},
               std::function<void(double)> progress = {});
QByteArray get(const QString &path, const QString &token);
QByteArray post(const QString &path, const QByteArray &json, const QString &token);

template <class T> Reply<T> parse(const QString &path, const QByteArray &body)
{
    QString error;
    auto reply = fromJsonText<ReturnInfo<T>>(body, &error);
    if (!reply)
        log("DeserializeObject : "_L1 + shown(path, body) + " error:"_L1 + error);
    return reply;
}

template <class T> Reply<T> getWith(const QString &token, const QString &path)
{
    const QByteArray body = get(path, token);
    if (body.isEmpty()) {
        log("Http Get : "_L1 + shown(path) + u" , 返回null"_s);
        return std::nullopt;
    }
    return parse<T>(path, body);
}

/// GET and POST, as the user who is logged in.
template <class T> Reply<T> G(const QString &path)
{
    const QString token = currentToken();
    auto reply = getWith<T>(token, path);
    if (reply)
        keepUser(token, reply->PAUser);
    return reply;
}

template <class T, class Body> Reply<T> P(const QString &path, const Body &postObject)
{
    const QByteArray json = toJsonText(postObject);
    const QByteArray body = post(path, json, currentToken());
    if (body.isEmpty()) {
        log("Http post : "_L1 + shown(path) + " , data : "_L1 + shown(path, json) + u", 返回null"_s);
        return std::nullopt;
    }
    return parse<T>(path, body);
}

inline QString part(const QString &text) { return QString::fromStdString(base::urlPart(text.toStdString())); }
inline QString part(std::integral auto number) { return QString::number(number); }

// "/Family/Operation" and its parameters as further parts.
template <class... Parts> QString path(QLatin1String start, const Parts &...parts)
{
    QString all = start;
    ((all += u'/' + part(parts)), ...);
    return all;
}

}
