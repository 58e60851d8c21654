#pragma once
// The app's one cipher: AES-256-CBC with PKCS7 padding, under keys that a small number, the key slot, names.
#include <QByteArray>
#include <QString>

#include <filesystem>
#include <utility>

namespace QK::Helper {

/// Slots 1 to 99 have a key each, made from a table of pass phrases that app and server share. Slot 0 and slots
/// from 100 on leave data as it is; a negative slot is an error. Callable from every thread.
class AESHelper {
public:
    /// Reads the pass phrases: 99 different lines of 150 digits and Latin letters, slot 1 first. Throws
    /// std::runtime_error when the file is anything else. Call it before the first use of a slot.
    static void loadKeys(const std::filesystem::path &file);

    static QByteArray Encrypt(const QByteArray &bytes, int slot);
    /// Throws std::runtime_error for bytes that were not encrypted with this slot.
    static QByteArray Decrypt(const QByteArray &bytes, int slot);

    /// Base64 of the encrypted UTF-8 text. An empty text gives "", as does every error.
    static QString EncryptToBase64(const QString &text, int slot);
    static QString DecryptFromBase64(const QString &text, int slot);

    /// 32 bytes of key and 16 bytes of IV from a pass phrase.
    static std::pair<QByteArray, QByteArray> GenerateKeyAndIV(const QString &password);
    /// The cipher itself.
    static QByteArray crypt(const QByteArray &bytes, const QByteArray &key, const QByteArray &iv, bool encrypt);

    // Older forms with texts, which nothing calls. Errors are thrown. An empty pass phrase leaves the text in the clear.
    static QByteArray Encrypt(const QString &text, const QString &key);
    static QString Decrypt(const QByteArray &bytes, const QString &key);
    static QByteArray EncryptStringToBytes_Aes(const QString &plainText, const QByteArray &Key, const QByteArray &IV);
    static QString DecryptStringFromBytes_Aes(const QByteArray &cipherText, const QByteArray &Key, const QByteArray &IV);
    /// Undoes miTool::Encrypt with the pass phrase of a slot. What isn't Base64 comes back as it is.
    static QString Decrypt_CY(const QString &data, int num);
    static QString BaseToStr(const QString &text);

private:
    static QString phrase(int slot);
};

}
