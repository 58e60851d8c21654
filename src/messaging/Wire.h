#pragma once
// What client and service both know of the wire. See docs/messaging.md.
#include "messaging/Records.h"

#include <QRegularExpression>

namespace im {

inline constexpr qsizetype MaxRequestBytes = 60 << 10; // the broker cuts a line that sends more than 64 KB at once

inline constexpr auto GroupIsGone = u"this group does not exist";
inline constexpr auto OnlyMembersSend = u"only group member can send msg";

inline QByteArray requestSubject(const QString &userId, const QByteArray &operation)
{
    return "ask." + userId.toLatin1() + '.' + operation;
}
/// All that a user may hear begins so.
inline QByteArray inboxOf(const QString &userId) { return "to." + userId.toLatin1() + '.'; }
/// Where the answer to a request goes.
inline QByteArray answerSubject(const QString &userId, const QString &client, qint64 number)
{
    return inboxOf(userId) + "re." + client.toLatin1() + '.' + QByteArray::number(number);
}

/// Whether a file location is a plain path below the web server's root: no other host, no file of a device, no call.
inline bool isServerPath(const QString &location)
{
    static const QRegularExpression plain(QRegularExpression::anchoredPattern(QStringLiteral(R"([\w-][\w.-]*(/[\w-][\w.-]*)*)")));
    return location.size() <= 255 && plain.match(location).hasMatch() && !location.startsWith(u"api/", Qt::CaseInsensitive);
}

/// A nickname as others see it, in one line. A new account is called by its telephone number, of which they get only the ends,
/// and little of these: the middle stands for a city, so who knows that one would have few numbers left to try. One in which
/// nothing can be seen has a stand-in: a call or a request must say something of whom it comes from.
inline QString shownName(const QString &nickName)
{
    static const QRegularExpression telephone(QStringLiteral("^([0-9]{3})[0-9*]{4,}?([0-9]{0,2})$"));
    const QString shown = nickName.simplified().replace(telephone, QStringLiteral("\\1******\\2"));
    static const QRegularExpression invisible(
        QStringLiteral("^[\\s\\p{Cc}\\p{Cf}\\x{115F}\\x{1160}\\x{2800}\\x{3164}\\x{FFA0}]*$"));
    return shown.contains(invisible) ? QStringLiteral("未填写昵称") : shown;
}

}
