#include "teaching/handin/CommentTemplates.h"

#include "base/Debugger.h"
#include "base/Files.h"

#include <QDirIterator>

#include <algorithm>

static std::optional<CommentTemplates::Local> readTemplate(const QString &path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly | QIODevice::Text))
        return std::nullopt;
    const QString content = QString::fromUtf8(file.readAll());
    bool hasNumber = false;
    CommentTemplates::Local local{content.section('\n', 0, 0).toInt(&hasNumber), content.section('\n', 1)};
    if (local.Contents.endsWith('\n'))
        local.Contents.chop(1);
    return hasNumber && !local.Contents.isEmpty() ? std::optional(local) : std::nullopt;
}

QList<CommentTemplates::Local> CommentTemplates::LocalData() const
{
    QList<Local> templates;
    for (QDirIterator files(LocalPath, QDir::Files, QDirIterator::Subdirectories); files.hasNext();)
        if (const auto local = readTemplate(files.next()))
            templates.append(*local);
    std::ranges::stable_sort(templates, {}, &Local::ID);
    return templates;
}

bool CommentTemplates::LocalDataWrite(const QString &text) const
{
    const QList<Local> templates = LocalData();
    if (std::ranges::find(templates, text, &Local::Contents) != templates.end())
        return true;
    if (templates.size() >= MostTemplates)
        return false;
    const auto pathOf = [this](qint64 number) { return QDir(LocalPath).filePath(QString::number(number) + ".txt"); };
    qint64 number = templates.isEmpty() ? 0 : std::max(qint64(templates.last().ID) + 1, qint64(0));
    while (QFile::exists(pathOf(number))) // a file that could not be read keeps its place
        ++number;
    base::writeFile(pathOf(number).toStdString(), (QString::number(number) + "\r\n" + text + "\r\n").toStdString());
    Debugger::Log("保存成功");
    return true;
}
