#include "webapi/SecurityHelper.h"

#include <QCryptographicHash>
#include <QFile>

namespace QK::Helper {

static QString hashOfFile(const QString &path, QCryptographicHash::Algorithm algorithm)
{
    QFile file(path);
    QCryptographicHash hash(algorithm);
    if (!file.open(QIODevice::ReadOnly) || !hash.addData(&file))
        return QLatin1String("");
    return QString::fromLatin1(hash.result().toHex());
}

QString SecurityHelper::GetMD5(const QString &key)
{
    QByteArray ascii;
    ascii.reserve(key.size());
    for (QChar c : key)
        ascii += c.unicode() < 128 ? char(c.unicode()) : '?';
    return GetMD5FromBytes(ascii);
}

QString SecurityHelper::GetMD5FromBytes(const QByteArray &bytes)
{
    return QString::fromLatin1(QCryptographicHash::hash(bytes, QCryptographicHash::Md5).toHex().toUpper());
}

QString SecurityHelper::GetMD5FromFile(const QString &filepath)
{
    return hashOfFile(filepath, QCryptographicHash::Md5).toUpper();
}

QString SecurityHelper::GetSHA256HashFromBytes(const QByteArray &bytValue)
{
    return QString::fromLatin1(QCryptographicHash::hash(bytValue, QCryptographicHash::Sha256).toHex());
}

QString SecurityHelper::GetSHA256HashFromString(const QString &strData) { return GetSHA256HashFromBytes(strData.toUtf8()); }
QString SecurityHelper::GetSHA256HashFromFile(const QString &filepath)
{
    return hashOfFile(filepath, QCryptographicHash::Sha256);
}

}
