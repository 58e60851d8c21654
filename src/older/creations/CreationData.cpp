/*
 * Reads, stores and deletes the user's older works, which live twice: as text records below a
 * folder and as rows of a sheet. parse() decides whether a file is such a record, readAll()
 * collects those that are, addRows() copies them into the sheet and remove() takes a work out of
 * both. The id ties the two together, and `path` stays empty for a work that comes from the sheet.
 */
#include "older/creations/CreationData.h"

#include "older/OwnFile.h"
#include "webapi/HttpApi.h"

#include <QDirIterator>
#include <QRegularExpression>

#include <filesystem>

static const QString Sheet = "Sheet11";
static constexpr int LongestRecord = 1 << 20;

// "key:value" pieces behind commas. Only their places count. A value ends at the next ":", so of a time the hours remain.
std::optional<CreationData> CreationData::parse(const QString &text)
{
    const QStringList pieces = text.split(',', Qt::SkipEmptyParts);
    if (pieces.size() < 15)
        return std::nullopt;
    // The helpers below clear this at a missing colon or a bad number and go on, so it is checked
    // once, after all fields have been read.
    bool isRecord = true;
    const auto value = [&](int place) {
        isRecord = isRecord && pieces[place].contains(':');
        // Of `"Times":"2021-03-04 10:30"` this gives `"2021-03-04 10`, and words() takes off the
        // quote that is left.
        return pieces[place].section(':', 1, 1);
    };
    const auto words = [&](int place) {
        static const QRegularExpression quotes("^\"+|\"+$");
        return value(place).remove(quotes);
    };
    const auto number = [&](int place) {
        bool isNumber = false;
        // Quotes are not taken off here, so `"Liked":"4"` is no number and spoils the record.
        const int number = value(place).toInt(&isNumber);
        isRecord = isRecord && isNumber;
        return number;
    };
    const CreationsData work{.cre_ID = number(13),
                             .cre_MID = words(1),
                             .cre_Name = words(5),
                             .cre_Poster = words(6),
                             .cre_Time = words(11),
                             .cre_PlayerXML = words(2),
                             .cre_PoserPath = {},
                             .cre_TxtName = words(5),
                             .cre_CodePlayXML = words(3),
                             .cre_Published = words(10),
                             .cre_Duration = number(7),
                             .cre_PlaybackTimes = number(8),
                             .cre_Liked = number(9),
                             .cre_Catalog = words(12),
                             .cre_CreationTime = words(14),
                             .cre_SecretCode = number(4)};
    if (!isRecord || work.cre_ID < 1) // the id is what tells works apart
        return std::nullopt;
    return CreationData{work, {}};
}

QList<CreationData> CreationData::readAll(const QString &folder)
{
    QList<CreationData> works;
    for (QDirIterator files(folder, QDir::Files, QDirIterator::Subdirectories); files.hasNext();) {
        QFile file(files.next());
        if (auto work = file.open(QFile::ReadOnly) ? parse(QString::fromUtf8(file.read(LongestRecord))) : std::nullopt) {
            work->path = file.fileName();
            works += *work;
        }
    }
    // Newest means the highest id; no time is compared.
    std::ranges::sort(works, std::greater(), &CreationData::cre_ID);
    return works;
}

QList<CreationData> CreationData::readRows()
{
    QList<CreationData> works;
    for (const CreationsData &row : ExcelAccess::SelectCreationTable(Sheet))
        works += CreationData{row, {}};
    return works;
}

void CreationData::addRows(const QString &workbook, const QList<CreationData> &works, bool onlyIntoEmpty)
{
    ExcelHelper::ChangeExcel(workbook, [&](Excels &book) {
        const ExcelTable *sheet = book.Find(Sheet);
        // One row is the headings alone and still counts as empty.
        if (sheet && sheet->NumberOfRows() > 1 && onlyIntoEmpty)
            return;
        for (const CreationData &work : works)
            if (!sheet || !sheet->FindRow(1, QString::number(work.cre_ID))) {
                ExcelAccess::AddRow<CreationsData>(book, Sheet, work);
                // Found anew because the first AddRow may have created the sheet. With the old
                // null pointer, ids 2, 2 and 1 would add 2 twice.
                sheet = book.Find(Sheet);
            }
    });
}

void CreationData::remove(const QString &workbook, const QString &folder, int id)
{
    ExcelHelper::ChangeExcel(workbook, [id](Excels &book) {
        if (ExcelTable *sheet = book.Find(Sheet))
            sheet->DeleteRows(1, QString::number(id));
    });
    // The workbook comes first: if changing it throws, the text records are still there. Several
    // files may hold the same id, and each of them goes.
    for (const CreationData &work : readAll(folder))
        if (work.cre_ID == id)
            std::filesystem::remove(work.path.toStdString());
}

QString CreationData::note() const
{
    return cre_Published == "0" ? "草稿 " + cre_CreationTime : cre_Published == "1" ? "发布 " + cre_Time : "";
}

QString CreationData::cover() const
{
    if (cre_PoserPath.isEmpty()) // resolved, since Picture would also read a path of another user's file
        return cre_Poster == "null" ? QString() : QK::WebAPI::Client::HttpApi::resolve(cre_Poster);
    return ownFile(cre_PoserPath);
}
