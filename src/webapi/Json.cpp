#include "webapi/Json.h"

#include <QJsonDocument>
#include <QRegularExpression>
#include <QTimeZone>

#include <cmath>
#include <utility>

namespace QK::WebAPI::Client {

QDateTime localNow()
{
    QDateTime now = QDateTime::currentDateTime();
    return now.toOffsetFromUtc(now.offsetFromUtc());
}

QJsonValue toJson(const QDateTime &value)
{
    if (!value.isValid())
        return QStringLiteral("0001-01-01T00:00:00");
    QString text =
        value.toString(value.time().msec() ? QStringLiteral("yyyy-MM-ddTHH:mm:ss.zzz") : QStringLiteral("yyyy-MM-ddTHH:mm:ss"));
    switch (value.timeSpec()) {
    case Qt::LocalTime: return text;
    case Qt::UTC: return text + u'Z';
    default:
        int minutes = value.offsetFromUtc() / 60;
        return text + QLatin1Char(minutes < 0 ? '-' : '+')
               + QStringLiteral("%1:%2")
                     .arg(std::abs(minutes) / 60, 2, 10, QLatin1Char('0'))
                     .arg(std::abs(minutes) % 60, 2, 10, QLatin1Char('0'));
    }
}

bool fromJson(const QJsonValue &json, QDateTime &value)
{
    value = QDateTime();
    if (json.isNull() || json.isUndefined())
        return true;
    if (!json.isString())
        return false;
    QString text = json.toString();
    if (text.startsWith(QLatin1String("0001-01-01T00:00:00")))
        return true;
    // Finer digits would be rounded up, the last moment of the year 9999 out of range.
    static const QRegularExpression finer(QStringLiteral("(?<=\\.\\d{3})\\d+"));
    text.remove(finer);
    value = QDateTime::fromString(text, Qt::ISODateWithMs);
    // An hour that the clocks here have skipped, such as the first one of 1940-06-01 in China: somebody's birthday.
    if (!value.isValid() && value.timeSpec() == Qt::LocalTime && value.date().isValid() && value.time().isValid())
        value = QDateTime(value.date(), value.time().addSecs(3600));
    return value.isValid();
}

namespace {
template <class Int> bool readInteger(const QJsonValue &json, Int &value)
{
    value = 0;
    if (json.isNull() || json.isUndefined())
        return true;
    const qint64 number = json.toInteger(0);
    if (number != json.toInteger(1) || !std::in_range<Int>(number)) // 0 and 1: what to give for all but whole numbers
        return false;
    value = Int(number);
    return true;
}
}

bool fromJson(const QJsonValue &json, int &value) { return readInteger(json, value); }
bool fromJson(const QJsonValue &json, quint16 &value) { return readInteger(json, value); }
bool fromJson(const QJsonValue &json, quint8 &value) { return readInteger(json, value); }
bool fromJson(const QJsonValue &json, qint64 &value) { return readInteger(json, value); }

bool fromJson(const QJsonValue &json, bool &value)
{
    value = json.toBool();
    return json.isBool() || json.isNull() || json.isUndefined();
}

bool fromJson(const QJsonValue &json, double &value)
{
    value = json.toDouble();
    return json.isDouble() || json.isNull() || json.isUndefined();
}

bool fromJson(const QJsonValue &json, QString &value)
{
    value = json.isString() ? json.toString() : QString();
    if (json.isString() && value.isNull())
        value = QLatin1String("");
    return json.isString() || json.isNull() || json.isUndefined();
}

bool fromJson(const QJsonValue &json, QByteArray &value)
{
    value = QByteArray();
    if (json.isNull() || json.isUndefined())
        return true;
    auto decoded = QByteArray::fromBase64Encoding(json.toString().toLatin1(), QByteArray::AbortOnBase64DecodingErrors);
    if (!json.isString() || !decoded)
        return false;
    value = decoded.decoded.isNull() ? QByteArray("") : decoded.decoded;
    return true;
}

bool fromJson(const QJsonValue &json, QMap<QString, QString> &map)
{
    map.clear();
    if (!json.isObject())
        return json.isNull() || json.isUndefined();
    const QJsonObject object = json.toObject();
    for (auto it = object.begin(); it != object.end(); ++it)
        if (!fromJson(it.value(), map[it.key()]))
            return false;
    return true;
}

// QJsonDocument takes objects and arrays only; a bare value travels inside an array.
QByteArray writeJson(const QJsonValue &value)
{
    if (value.isObject())
        return QJsonDocument(value.toObject()).toJson(QJsonDocument::Compact);
    if (value.isArray())
        return QJsonDocument(value.toArray()).toJson(QJsonDocument::Compact);
    return QJsonDocument(QJsonArray{value}).toJson(QJsonDocument::Compact).chopped(1).sliced(1);
}

std::optional<QJsonValue> readJson(const QByteArray &text, QString *error)
{
    QJsonParseError trouble;
    QJsonDocument document = QJsonDocument::fromJson('[' + text + ']', &trouble);
    if (trouble.error == QJsonParseError::NoError && document.array().size() == 1)
        return document.array().at(0);
    if (error)
        *error = trouble.error == QJsonParseError::NoError ? QStringLiteral("not one value") : trouble.errorString();
    return std::nullopt;
}

}
