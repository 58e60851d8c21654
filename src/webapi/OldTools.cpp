/*
 * Writes log lines, makes digests and time stamps, and turns texts into encrypted or scrambled
 * ones and back. The AES methods derive key and IV from a key text, check their input and leave
 * the work to crypt. The miTool methods combine a text with a line of the key file and carry the
 * result as Base64; decoding takes the same steps in reverse. Decrypt_CY shares the last two of
 * these steps but takes its key from phrase.
 */
#include "webapi/OldTools.h"

#include "base/Files.h"
#include "webapi/AESHelper.h"
#include "webapi/DateTimeHelper.h"
#include "webapi/SecurityHelper.h"

#include <chrono>
#include <stdexcept>

using ToolBox::miTool;

namespace QK::Helper {

QString LogHelper::now() { return QTime::currentTime().toString(QStringLiteral("HH:mm:ss:zzz")); }

void LogHelper::WriteLine(const QByteArray &bytes, bool console)
{
    // The bytes 90 and 3C are logged as the time followed by " 90 3C"; no bytes give the time
    // alone, without a blank after it.
    if (console)
        writelog(now() + (bytes.isEmpty() ? QString() : u' ' + QString::fromLatin1(bytes.toHex(' ').toUpper())));
}

// The older forms of other tools

QString SecurityHelper::GetMD5salt(const QString &key)
{
    // Without this the result would be the plain digest of key.
    if (salt.isEmpty())
        throw std::logic_error("no salt is set");
    return GetMD5(key + salt);
}

QString SecurityHelper::GetLoginAscii(const QString &code, int hex)
{
    if (hex != 2 && hex != 8 && hex != 10 && hex != 16)
        throw std::invalid_argument("no such base");
    QString text;
    // Works on UTF-16 units, each with a bar in front: "A1" gives |41|31 in base 16 and |65|49 in
    // base 10. An empty code gives an empty text.
    for (QChar c : code)
        text += u'|' + QString::number(c.unicode(), hex);
    return text;
}

QString DateTimeHelper::Tostr()
{
    using namespace std::chrono;
    // Read once, so that both parts below belong to the same moment. With micros ending in 123456,
    // zzz gives 123 and the extra digit is 4; the whole has 18 digits, in local time.
    const qint64 micros = duration_cast<microseconds>(system_clock::now().time_since_epoch()).count();
    return QDateTime::fromMSecsSinceEpoch(micros / 1000).toString(QStringLiteral("yyyyMMddHHmmsszzz"))
           + QString::number(micros / 100 % 10);
}

QByteArray AESHelper::Encrypt(const QString &text, const QString &key)
{
    // Decrypt has the same shortcut, so the two must change together. With a key, an empty text
    // throws in check.
    if (key.isEmpty())
        return text.toUtf8();
    const auto [bytes, iv] = GenerateKeyAndIV(key);
    return EncryptStringToBytes_Aes(text, bytes, iv);
}

QString AESHelper::Decrypt(const QByteArray &bytes, const QString &key)
{
    if (key.isEmpty())
        return QString::fromUtf8(bytes);
    const auto [keyBytes, iv] = GenerateKeyAndIV(key);
    return DecryptStringFromBytes_Aes(bytes, keyBytes, iv);
}

// Names the first thing missing, in the order text, key, IV. The caller tests its text itself, as
// it is a QString in one case and bytes in the other.
static void check(bool isEmpty, const QByteArray &key, const QByteArray &iv, const char *name)
{
    if (isEmpty || key.isEmpty() || iv.isEmpty())
        throw std::invalid_argument(isEmpty ? name : key.isEmpty() ? "Key" : "IV");
}

QByteArray AESHelper::EncryptStringToBytes_Aes(const QString &plainText, const QByteArray &Key, const QByteArray &IV)
{
    check(plainText.isEmpty(), Key, IV, "plainText");
    return crypt(plainText.toUtf8(), Key, IV, true);
}

QString AESHelper::DecryptStringFromBytes_Aes(const QByteArray &cipherText, const QByteArray &Key, const QByteArray &IV)
{
    check(cipherText.isEmpty(), Key, IV, "cipherText");
    return QString::fromUtf8(crypt(cipherText, Key, IV, false));
}

QString AESHelper::BaseToStr(const QString &text) { return miTool::BaseToStr(text); }

QString AESHelper::Decrypt_CY(const QString &data, int num)
{
    // Text that isn't Base64 counts as not scrambled and comes back unchanged.
    try {
        return miTool::combined(BaseToStr(data), phrase(num));
    } catch (const std::invalid_argument &) {
        return data;
    }
}

}

QString miTool::BaseToStr(const QString &str)
{
    auto bytes = QByteArray::fromBase64Encoding(str.toUtf8(), QByteArray::AbortOnBase64DecodingErrors);
    if (!bytes)
        throw std::invalid_argument("no Base64");
    return QString::fromUtf8(*bytes);
}

QString miTool::combined(QString text, const QString &key)
{
    // Running it twice with the same key restores the text: A (41) with b (62) gives 23 in
    // hexadecimal, and 23 with 62 gives 41 again. The key repeats when it is shorter. An empty key
    // leaves the text as it is and must not reach the remainder by its size.
    for (qsizetype i = 0; i < text.size() && !key.isEmpty(); ++i)
        text[i] = QChar(text[i].unicode() ^ key[i % key.size()].unicode());
    return text;
}

QString miTool::key(int num)
{
    // The file is read anew on each call. A missing file, a number out of range and a blank line
    // all give an empty text. Dropping \r keeps Windows line ends out of the key.
    return QString::fromStdString(base::readFile(keys).value_or("")).remove('\r').split('\n').value(num);
}

QString miTool::Encrypt(const QString &content, int num)
{
    const QString by = key(num);
    // combined would return the content unchanged for an empty key, so this stops it from going
    // out merely as Base64.
    if (by.isEmpty())
        throw std::invalid_argument("no key text " + std::to_string(num));
    return strToBase(combined(content, by));
}

QString miTool::Decrypt(const QString &data1, int num)
{
    try {
        return combined(BaseToStr(data1), key(num));
    } catch (const std::invalid_argument &) {
        return data1;
    }
}
