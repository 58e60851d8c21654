#include "webapi/ToolWrite.h"

#include "base/Debugger.h"
#include "base/Files.h"
#include "imaging/PictureReader.h"
#include "webapi/FlieTool.h"

#include <QBuffer>

namespace {

std::string pathOf(const QString &folder, const QString &name)
{
    return ToolBox::FlieTool::PathOf(folder, name, QStringLiteral(".txt")).toStdString();
}

}

void ToolWrite::CreateTextFile(const QString &file, const QString &fileName, const QString &strFileData)
{
    base::changeFile(pathOf(file, fileName),
                     [&](std::optional<std::string> before) { return before.value_or("") + strFileData.toStdString(); });
}

void ToolWrite::ClearData(const QString &file, const QString &fileName)
{
    const std::string path = pathOf(file, fileName);
    if (base::readFile(path))
        base::writeFile(path, "");
}

QString ToolWrite::ReadTextData(const QString &filepath, const QString &fileName)
{
    auto bytes = base::readFile(pathOf(filepath, fileName));
    return bytes ? QString::fromUtf8(bytes->data(), qsizetype(bytes->size())) : QString();
}

void ToolWrite::CreatTxt(const QString &path) { base::writeFile(path.toStdString(), ""); }

QString ToolWrite::Texture2DToBase64(const QImage &t2d)
{
    QBuffer jpeg;
    t2d.save(&jpeg, "JPEG", 75);
    return QString::fromLatin1(jpeg.data().toBase64());
}

void ToolWrite::IntentImages(const QString &path, const QString &Poster, const QString &mid,
                             const std::function<void(const QImage &)> &b)
{
    if (path.isEmpty() || Poster.isEmpty())
        return b({});
    const QString file = ToolBox::FlieTool::PathOf(path, mid, QStringLiteral(".jpg"));
    if (ToolBox::FlieTool::JugeFileIsHave(file) || ToolBox::FlieTool::Download(Poster, file))
        b(PictureReader(file, PictureReader::Strangers).read());
}

QByteArray ToolWrite::readJsonFile(const QString &path)
{
    try {
        // By way of text, which drops a byte-order mark.
        return QString::fromStdString(base::readFile(path.toStdString()).value_or("")).toUtf8();
    } catch (const std::exception &error) {
        Debugger::LogWarning(error.what());
        return {};
    }
}
