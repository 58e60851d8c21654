#include "webapi/ExcelAccess.h"

#include <mutex>

namespace {

std::mutex lock;
QString workbook;

template <class Number> Number wholeNumber(const QString &text, const char *name)
{
    bool isNumber = true;
    const qint64 number = text.isEmpty() ? 0 : text.toLongLong(&isNumber);
    if (!isNumber || !std::in_range<Number>(number))
        throw std::invalid_argument(std::string(name) + " is no number: " + text.toStdString());
    return Number(number);
}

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

void ExcelAccess::read(const QString &text, const char *name, int &field) { field = wholeNumber<int>(text, name); }

void ExcelAccess::read(const QString &text, const char *name, qint64 &field) { field = wholeNumber<qint64>(text, name); }
