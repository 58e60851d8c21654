#include "social/bubbles/ChatFiles.h"

#include "messaging/Wire.h"
#include "webapi/HttpApi.h"
#include "webapi/LocalCache.h"

#include <QDateTime>
#include <QFile>
#include <QUuid>

using QK::WebAPI::Client::HttpApi;
using QK::WebAPI::Client::LocalCache;

QString ChatFiles::address(const QString &url)
{
    const QString server = HttpApi::baseurl();
    const QString path = url.startsWith(server) ? url.mid(server.size()) : url.startsWith('/') ? url.mid(1) : url;
    return im::isServerPath(path) ? server + path : QString();
}

QString ChatFiles::fetch(const QString &url)
{
    const QString from = address(url);
    return from.isEmpty() ? QString() : HttpApi::GetVideoCache(from); // takes any file, and never holds it in memory
}

void ChatFiles::forget(const QString &url)
{
    if (const QString path = LocalCache::GetCachePath(address(url)); !path.isEmpty())
        QFile::remove(path);
}

QString ChatFiles::newPath(const QString &folder, const QString &ending)
{
    return folder + '/' + QDateTime::currentDateTime().toString("yyyy_MM_dd_HH_mm_ss_zzz_")
           + QUuid::createUuid().toString(QUuid::Id128).left(8) + ending;
}
