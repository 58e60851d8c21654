#pragma once
#include "teaching/homework/WorkData.h"

/// The copy of the homework page's rows in "Sheet4" of the workbook at `path`, for when the server is out of reach. What
/// the sheet's seventeen columns have no place for (teacher, card, time) stands in an eighteenth. Both calls wait for the disk.
namespace WorkSheet {

/// The rows of one WorkData::type. A number that can't be read counts as 0.
QList<WorkData> read(const QString &path, const QString &type);
/// Leaves the rows of the other types as they are.
void replace(const QString &path, const QString &type, const QList<WorkData> &works);

}
