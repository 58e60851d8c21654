#include "social/bubbles/ChatFiles.h"

#include "engine/Device.h"
#include "messaging/Wire.h"
#include "webapi/HttpApi.h"
#include "webapi/LocalCache.h"

#include <QDateTime>
#include <QDir>
#include <QUrl>
#include <QUuid>

static QString pathOfChatCopy(ChatFiles::Kind kind, const QString &url)
{
    static constexpr const char *Folders[] = {"Image", "Sound", "Flie", "Voide"};
    return Device::get().dataFolder() + "/Chat/" + Folders[kind] + '/' + QK::WebAPI::Client::LocalCache::fileName(url);
}

QString ChatFiles::address(const QString &url)
{
    const QString server = QK::WebAPI::Client::HttpApi::baseurl();
    const QString path = url.startsWith(server) ? url.mid(server.size()) : url.startsWith('/') ? url.mid(1) : url;
    return im::isServerPath(path) ? server + path : QString();
}

QString ChatFiles::fetch(Kind kind, const QString &url)
{
    const QString from = address(url), path = pathOfChatCopy(kind, url);
    if (from.isEmpty())
        return {};
    const bool there =
        QFile::exists(path) || (QDir().mkpath(QFileInfo(path).path()) && QK::WebAPI::Client::HttpApi::DownFile(from, path));
    return there ? path : QString();
}

void ChatFiles::forget(Kind kind, const QString &url) { QFile::remove(pathOfChatCopy(kind, url)); }

QString ChatFiles::newPath(const QString &folder, const QString &ending)
{
    return folder + '/' + QDateTime::currentDateTime().toString("yyyy_MM_dd_HH_mm_ss_zzz_")
           + QUuid::createUuid().toString(QUuid::Id128).left(8) + ending;
}
