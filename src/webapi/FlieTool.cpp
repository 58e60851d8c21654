#include "webapi/FlieTool.h"

#include "base/Files.h"
#include "webapi/HttpApi.h"

#include <QFile>
#include <QFileInfo>

#include <filesystem>

namespace ToolBox {

void FlieTool::CreateDirectroryOfFile(const QString &filePath)
{
    // An error of the file system's own would bring the whole path into logs, with the telephone of the user's folder.
    std::error_code error;
    std::filesystem::create_directories(filePath.toStdString(), error);
    if (error)
        throw std::system_error(error, "can't make the folder " + QFileInfo(filePath).fileName().toStdString());
}

bool FlieTool::JugeFileIsHave(const QString &filePath) { return QFileInfo(filePath).isFile(); }

bool FlieTool::Download(const QString &url, const QString &localpath)
{
    return QK::WebAPI::Client::HttpApi::DownFile(url, localpath);
}

bool FlieTool::CreatFlie(const QString &path, const QString &data)
{
    QFile file(path);
    const QByteArray bytes = data.toUtf8();
    if (!file.open(QIODevice::WriteOnly | QIODevice::NewOnly))
        return false;
    if (file.write(bytes) == bytes.size() && file.flush())
        return true;
    file.remove();
    return false;
}

QString FlieTool::PathOf(const QString &folder, const QString &text, const QString &ending)
{
    const QString safe = folder + u'/' + QString::fromStdString(base::safeName(text.toStdString())) + ending;
    const QString plain = folder + u'/' + text + ending;
    const bool inside = !text.contains(u'/') && !text.contains(QChar(0));
    return inside && !JugeFileIsHave(safe) && JugeFileIsHave(plain) ? plain : safe;
}

QString FlieTool::PresentPath(const QString &stored, const QString &userFolder)
{
    const QString folderName = u'/' + QFileInfo(userFolder).fileName();
    const qsizetype at = stored.lastIndexOf(folderName + u'/');
    return at < 0 || JugeFileIsHave(stored) ? stored : userFolder + stored.mid(at + folderName.size());
}

}
