#include "webapi/ApiCalls.h"

#include "base/Cancel.h"
#include "base/Debugger.h"

#include <QFileInfo>
#include <QRegularExpression>

namespace QK::WebAPI::Client::calls {

// A file gets the time limit of an upload once more for every so many bytes: a long video takes hours on a weak line.
constexpr qint64 BytesPerUploadLimit = 50 << 20;

State &state()
{
    static State *s = new State; // calls may still end while the program does
    return *s;
}

QString currentToken()
{
    auto &s = state();
    std::lock_guard guard(s.lock);
    return s.token;
}

void keepUser(const QString &token, const std::optional<User> &user)
{
    auto &s = state();
    std::lock_guard guard(s.lock);
    if (user && !token.isEmpty() && s.token == token && !cancelled())
        s.pauser = user;
}

bool cancelled() { return base::CancelToken::current().cancelled(); }
void log(const QString &line) { Debugger::Log(line.toStdString()); }

// Account paths hold telephones, SMS codes and proofs' slots: their first two parts are enough for a log.
static bool isAccount(const QString &path) { return path.startsWith("/UserRL/"_L1, Qt::CaseInsensitive); }
QString shown(const QString &path) { return isAccount(path) ? path.section(u'/', 0, 2) + u"/…"_s : path; }

// The beginning of a body without what is secret in it.
QString shown(const QString &path, const QByteArray &body)
{
    constexpr qsizetype Enough = 1000;
    if (isAccount(path) || path.startsWith("/VideoRoom/"_L1))
        return u"(not shown)"_s;
    // A value may be cut off by the end of the text.
    static const QRegularExpression secret(
        u"(\"(?:Token|Sig|Password|OldPass|Telephone|Pstr|VideoUrl)\"\\s*:\\s*)\"(?:[^\"\\\\]++|\\\\.)*+(?:\"|\\\\?$)"_s,
        QRegularExpression::CaseInsensitiveOption | QRegularExpression::DotMatchesEverythingOption);
    QString text = QString::fromUtf8(body.first(std::min(body.size(), Enough)));
    text.replace(secret, u"\\1\"\""_s);
    return body.size() > Enough ? text + u"…"_s : text;
}

bool isAllowed(const QUrl &url)
{
    return url.isValid() && !url.host().isEmpty() && (url.scheme() == "https"_L1 || url.scheme() == "http"_L1);
}

QList<QByteArray> headers(const QString &token)
{
    QList<QByteArray> all{"User-Agent: JV_Piano_User_Stage_Client_1.0"};
    if (!token.isEmpty())
        all.append("Authorization: " + token.toUtf8());
    return all;
}

HttpReply call(const QString &path, const QString &token, std::optional<QByteArray> json, const QString &file,
               std::function<void(double)> progress)
{
    HttpRequest request;
    {
        auto &s = state();
        std::lock_guard guard(s.lock);
        request.url = s.base.toEncoded() + "api" + path.toUtf8();
        request.limits = s.limits;
    }
    request.headers = headers(token);
    if (json)
        request.headers.append("Content-Type: application/json");
    request.body = std::move(json);
    request.file = file;
    if (!file.isEmpty())
        request.limits.uploadSeconds *= 1 + int(QFileInfo(file).size() / BytesPerUploadLimit);
    request.progress = std::move(progress);
    return exchange(request);
}

QByteArray get(const QString &path, const QString &token)
{
    HttpReply reply = call(path, token);
    if (reply.status == 200)
        log(shown(path, reply.body));
    else if (reply.status)
        log("Http Get : "_L1 + shown(path) + " status "_L1 + QString::number(reply.status));
    else
        log("Http Get : "_L1 + shown(path) + " error:"_L1 + reply.error);
    return reply.body;
}

QByteArray post(const QString &path, const QByteArray &json, const QString &token)
{
    HttpReply reply = call(path, token, json);
    if (reply.status == 200)
        log(shown(path, reply.body));
    else if (!reply.status)
        log("Http Post : "_L1 + shown(path) + " error:"_L1 + reply.error);
    return reply.body;
}

}
