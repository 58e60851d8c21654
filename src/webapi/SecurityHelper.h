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

    // Older forms, which nothing calls.
    static inline QString salt; ///< the setting "older/salt"
    /// With the salt behind the text. Throws while there is none.
    static QString GetMD5salt(const QString &key);
    /// "|41|42" for "AB" and base 16; 2, 8 and 10 are the others.
    static QString GetLoginAscii(const QString &code, int hex);
};

}
