#include "account/TokenStore.h"

#include "account/KeyStore.h"
#include "base/Debugger.h"
#include "base/Files.h"
#include "base/Pool.h"
#include "engine/Device.h"

#include <atomic>
#include <mutex>

static std::filesystem::path tokenFile()
{
    return std::filesystem::path(Device::get().dataFolder().toStdString()) / "userinfo.txt";
}

static std::mutex tokenWriting;
static std::atomic<unsigned> lastTokenWish = 0; // a keep() that was overtaken writes nothing

void TokenStore::keep(const QString &token)
{
    base::runTask([token, wish = ++lastTokenWish, path = tokenFile()] {
        try {
            const QByteArray sealed = KeyStore::seal(token.toUtf8());
            std::lock_guard guard(tokenWriting);
            if (wish == lastTokenWish)
                base::writeFile(path, {sealed.constData(), size_t(sealed.size())}, true);
        } catch (const std::exception &e) {
            Debugger::LogError(std::string("token写入失败 ") + e.what());
            Debugger::LogError("userinfo的文件路径" + path.string());
        }
    });
}

void TokenStore::forget()
{
    ++lastTokenWish;
    std::lock_guard guard(tokenWriting);
    std::error_code error;
    std::filesystem::remove(tokenFile(), error);
    if (error)
        Debugger::LogError("userinfo.txt can't be deleted: " + error.message());
}

QString TokenStore::read()
{
    try {
        auto text = base::readFile(tokenFile());
        if (!text)
            return {};
        auto bytes = QByteArray::fromStdString(*text);
        if (KeyStore::isSealed(bytes))
            bytes = KeyStore::open(bytes).value_or("");
        bytes.replace('\r', "").replace('\n', "");
        return QString::fromUtf8(bytes);
    } catch (const std::exception &e) {
        Debugger::LogError(std::string("userinfo.txt: ") + e.what());
        return {};
    }
}
