#pragma once
// Small tools that nothing calls.
#include "base/Debugger.h"

#include <QString>

#include <filesystem>

namespace QK::Helper {

/// Lines of the log with the time in front.
class LogHelper {
public:
    static void writelog(const QString &msg) { Debugger::needLog(msg.toStdString()); }
    static void Log(const QString &msg) { writelog(now() + u':' + msg); }
    /// Bytes in hexadecimal; with `console` false, nothing.
    static void WriteLine(const QByteArray &bytes, bool console);

private:
    static QString now();
};

}

namespace ToolBox {

/// Scrambles texts by exclusive or with a key text. Who knows a text can tell its key: it protects nothing.
class miTool {
public:
    /// A file with a key text in each line, from the setting "older/keys". Not that of the key slots, which this would give away.
    static inline std::filesystem::path keys;

    /// Gives Base64. Throws when there is no key text `num`, counted from 0.
    static QString Encrypt(const QString &content, int num);
    /// What isn't Base64 comes back as it is; without the key text, the text before the last step.
    static QString Decrypt(const QString &data1, int num);

    static QString strToBase(const QString &str) { return QString::fromLatin1(str.toUtf8().toBase64()); }
    /// Throws when the text isn't Base64.
    static QString BaseToStr(const QString &str);
    static QString combined(QString text, const QString &key);

private:
    static QString key(int num);
};

}
