#pragma once
#include "webapi/ExcelAccess.h"

/// Makes a sheet of the workbook at `path` hold just these rows. Without rows no sheet is added. Waits for the disk.
template <class Row> void replaceSheetRows(const QString &path, const QString &sheetName, const QList<Row> &rows)
{
    ExcelHelper::ChangeExcel(path, [&](Excels &book) {
        if (ExcelTable *sheet = book.Find(sheetName))
            sheet->DeleteAllRows();
        for (const Row &row : rows)
            ExcelAccess::AddRow(book, sheetName, row);
    });
}
