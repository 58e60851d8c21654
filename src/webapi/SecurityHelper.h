#pragma once
// Hexadecimal digests.
#include <QByteArray>
#include <QString>

namespace QK::Helper {

/// MD5 in upper case, SHA-256 in lower case. A file that is missing or can't be read gives "".
class SecurityHelper {
public:
    /// Of the text's ASCII bytes; every other character counts as "?".
    static QString GetMD5(const QString &key);
    static QString GetMD5FromBytes(const QByteArray &bytes);
    static QString GetMD5FromFile(const QString &filepath);
    static QString GetSHA256HashFromBytes(const QByteArray &bytValue);
    static QString GetSHA256HashFromString(const QString &strData);
    static QString GetSHA256HashFromFile(const QString &filepath);
};

}
