#include "account/KeyStore.h"

#include "account/DesktopKey.h"
#include "base/Files.h"
#include "engine/Device.h"
#include "webapi/AESHelper.h"

#include <QCryptographicHash>
#include <QRandomGenerator>

#include <mutex>

using QK::Helper::AESHelper;

// A sealed text says where its key is; Base64 of the initial vector and the cipher's bytes follow. What is enciphered
// begins with a mark, by which a wrong key is noticed.
static const QByteArray WithDesktopKey = "sealed-desktop ", WithFileKey = "sealed-file ", SecretMark = "qf1:";
static constexpr int SecretVectorSize = 16;

static QByteArray secretBytes(int size)
{
    QByteArray bytes(size, Qt::Uninitialized);
    QRandomGenerator::system()->generate(bytes.begin(), bytes.end());
    return bytes;
}

static std::string fileKey(const std::string &fresh = {})
{
    const auto path = std::filesystem::path(Device::get().dataFolder().toStdString()) / "key.txt";
    auto key = base::readFile(path);
    if (key && !key->empty())
        return *key;
    if (!fresh.empty())
        base::writeFile(path, fresh, true);
    return fresh;
}

static QByteArray cryptSecret(const QByteArray &bytes, const std::string &key, const QByteArray &vector, bool encrypt)
{
    return AESHelper::crypt(bytes, QCryptographicHash::hash(QByteArray::fromStdString(key), QCryptographicHash::Sha256), vector,
                            encrypt);
}

QByteArray KeyStore::seal(const QByteArray &secret)
{
    static std::mutex one; // or two first calls would make two keys
    std::lock_guard guard(one);
    const std::string fresh = secretBytes(32).toHex().toStdString();
    const auto desktop = desktopKey(fresh);
    const QByteArray vector = secretBytes(SecretVectorSize);
    return (desktop ? WithDesktopKey : WithFileKey)
           + (vector + cryptSecret(SecretMark + secret, desktop ? *desktop : fileKey(fresh), vector, true)).toBase64();
}

std::optional<QByteArray> KeyStore::open(const QByteArray &sealed)
{
    const bool desktop = sealed.startsWith(WithDesktopKey);
    if (!desktop && !sealed.startsWith(WithFileKey))
        return std::nullopt;
    const auto bytes = QByteArray::fromBase64(sealed.mid((desktop ? WithDesktopKey : WithFileKey).size()));
    try {
        const std::string key = desktop ? desktopKey().value_or("") : fileKey();
        if (key.empty() || bytes.size() <= SecretVectorSize)
            return std::nullopt;
        const QByteArray text = cryptSecret(bytes.mid(SecretVectorSize), key, bytes.left(SecretVectorSize), false);
        if (text.startsWith(SecretMark))
            return text.mid(SecretMark.size());
    } catch (const std::exception &) { // the wrong key, or a damaged text
    }
    return std::nullopt;
}
