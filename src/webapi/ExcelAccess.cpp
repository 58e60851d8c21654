#include "webapi/ExcelAccess.h"

#include <mutex>

namespace {

std::mutex lock;
QString workbook;

}

void ExcelAccess::UseFolder(const QString &userFolder)
{
    std::lock_guard guard(lock);
    workbook = userFolder.isEmpty() ? QString() : userFolder + QStringLiteral("/SingData.xlsx");
}

QString ExcelAccess::path()
{
    std::lock_guard guard(lock);
    return workbook;
}

void ExcelAccess::read(const QString &text, const char *name, int &field)
{
    bool isNumber = true;
    field = text.isEmpty() ? 0 : text.toInt(&isNumber);
    if (!isNumber)
        throw std::invalid_argument(std::string(name) + " is no number: " + text.toStdString());
}
