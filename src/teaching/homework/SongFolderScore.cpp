#include "teaching/homework/SongFolderScore.h"

#include "engine/Device.h"
#include "webapi/ExcelAccess.h"

#include <QDirIterator>

static QString findSongFolder(const QString &title, SongFolderScore::Card card)
{
    QStringList DirectName{"韦伦斯一", "韦伦斯二",       "韦伦斯三", "初级曲目", "图瓦练习曲", "萨洛尼599", "塞弗",  "AsianPop",
                           "AutoPlay", "ClassicalMusic", "Film",     "Games",    "PopMusic",   "Popular",   "Others"};
    if (card == SongFolderScore::Practice)
        DirectName.removeOne("塞弗");
    for (const QString &name : std::as_const(DirectName)) {
        const QString category = Device::get().dataFolder() + "/Sing/" + name;
        if (!QFileInfo(category).isDir())
            break;
        for (QDirIterator folder(category, QDir::Dirs | QDir::NoDotAndDotDot, QDirIterator::Subdirectories); folder.hasNext();)
            if (folder.nextFileInfo().fileName() == title)
                return folder.filePath();
    }
    return {};
}

QString SongFolderScore::find(const QString &title, const QString &mid, Card card)
{
    static constexpr int MidColumn = 2, PathColumn = 18;
    const QString workbook = ExcelAccess::path(), folder = findSongFolder(title, card);
    if (folder.isEmpty() || mid.isEmpty() || workbook.isEmpty())
        return {};
    int row = 0;
    ExcelHelper::ChangeExcel(workbook, [&](Excels &book) {
        ExcelTable *songs = book.Find("Sheet1");
        row = songs ? songs->FindRow(MidColumn, mid) : 0;
        if (row != 0)
            songs->SetValue(row, PathColumn, folder);
    });
    QFile score(folder + "/easy.xml");
    return row != 0 && score.open(QIODevice::ReadOnly) ? QString::fromUtf8(score.readAll()) : QString();
}
