#include "works/player/DownloadedWorks.h"

#include "account/SeverLoad.h"
#include "base/Cancel.h"
#include "webapi/FlieTool.h"
#include "webapi/HttpApi.h"
#include "webapi/LocalCache.h"
#include "webapi/SerializeDataManager.h"
#include "webapi/WorkKeys.h"

#include <QDirIterator>

using QK::WebAPI::Client::HttpApi;
using QK::WebAPI::Client::LocalCache;
using ToolBox::FlieTool;

QString DownloadedWorks::folder() { return SeverLoad::LocalAllPaths + "/AllVideo"; }

QList<SquareItems> DownloadedWorks::readAll(const QString &folder)
{
    QFileInfoList files;
    for (QDirIterator walk(folder, {"*.txt"}, QDir::Files, QDirIterator::Subdirectories); walk.hasNext();)
        files += walk.nextFileInfo();
    std::ranges::sort(files, std::greater(), [](const QFileInfo &file) { return file.lastModified(); });

    QList<SquareItems> rows;
    for (const QFileInfo &file : std::as_const(files)) {
        auto row = SerializeDataManager::LoadOrSetAside<SquareItems>(file.path(), file.completeBaseName());
        if (!row)
            continue;
        QString &video = row->CreativeCenter.VideoUrl;
        video = FlieTool::PresentPath(video, QFileInfo(folder).path());
        if (FlieTool::JugeFileIsHave(video))
            rows += *row;
    }
    return rows;
}

std::optional<SquareItems> DownloadedWorks::find(const QString &folder, qint64 workId)
{
    for (const SquareItems &row : readAll(folder))
        if (row.CreativeCenter.Id == workId)
            return row;
    return std::nullopt;
}

// An MP4 file begins with the length and the name of its first part, and a server's error page doesn't.
static bool isVideo(const QString &path)
{
    QFile file(path);
    const QByteArray name = file.open(QIODevice::ReadOnly) ? file.read(8).mid(4) : QByteArray();
    return name.size() == 4 && std::ranges::all_of(name, [](char c) { return c >= 'a' && c <= 'z'; });
}

// Works can share a video, and a work that came to the server without an upload has the VideoId 0.
static QString storeOf(const QString &folder, const QK::WebAPI::Client::CreativeCenter &work)
{
    const QString name = QString::number(work.VideoId);
    const auto stored = SerializeDataManager::LoadOrSetAside<SquareItems>(folder, name);
    return !stored || stored->CreativeCenter.Id == work.Id ? name : name + u'-' + QString::number(work.Id);
}

std::optional<SquareItems> DownloadedWorks::download(const QString &folder, SquareItems row)
{
    auto &work = row.CreativeCenter;
    if (!work.PlayFilePath.isEmpty() && !QK::WebAPI::Client::fetchWorkKeys(work))
        return std::nullopt;
    const QString address = std::exchange(work.VideoUrl, HttpApi::GetVideoCache(work.VideoUrl));
    if (work.VideoUrl.isEmpty() || base::CancelToken::current().cancelled())
        return std::nullopt;
    if (!isVideo(work.VideoUrl)) {
        LocalCache::DelCache(address);
        return std::nullopt;
    }
    SerializeDataManager::SaveData(folder, storeOf(folder, work), row);
    return row;
}
