#include "works/player/DownloadedWorks.h"

#include "account/SeverLoad.h"
#include "base/Cancel.h"
#include "webapi/HttpApi.h"
#include "webapi/SerializeDataManager.h"

#include <QDirIterator>

using QK::WebAPI::Client::HttpApi;

QString DownloadedWorks::folder() { return SeverLoad::LocalAllPaths + "/AllVideo"; }

QList<SquareItems> DownloadedWorks::readAll(const QString &folder)
{
    QFileInfoList files;
    for (QDirIterator walk(folder, {"*.txt"}, QDir::Files, QDirIterator::Subdirectories); walk.hasNext();)
        files += walk.nextFileInfo();
    std::ranges::sort(files, std::greater(), [](const QFileInfo &file) { return file.lastModified(); });

    QList<SquareItems> rows;
    for (const QFileInfo &file : std::as_const(files)) {
        const auto row = SerializeDataManager::LoadOrSetAside<SquareItems>(file.path(), file.completeBaseName());
        if (row && QFileInfo(row->CreativeCenter.VideoUrl).isFile())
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

std::optional<SquareItems> DownloadedWorks::download(const QString &folder, SquareItems row)
{
    auto &work = row.CreativeCenter;
    if (!HttpApi::GetCryptData(work.PlayFilePath, work.SecretCode))
        return std::nullopt;
    work.VideoUrl = HttpApi::GetVideoCache(work.VideoUrl);
    if (work.VideoUrl.isEmpty() || base::CancelToken::current().cancelled())
        return std::nullopt;
    SerializeDataManager::SaveData(folder, QString::number(work.VideoId), row);
    return row;
}
