#pragma once
// What a workbook and its sheets share. Only their own files include it.
#include "webapi/Workbook.h"

namespace workbook {

void parse(pugi::xml_document &document, std::string_view xml); ///< throws Excels::Damaged
std::string print(const pugi::xml_document &document);

/// The column of a cell, from 1.
int columnOf(pugi::xml_node cell);
/// The text of a string item: its own or that of its runs, without reading aids.
QString itemText(pugi::xml_node item);

}

/// What the cells refer to.
struct ExcelTable::Texts {
    std::vector<QString> strings;
    std::vector<bool> dates; // by cell style
    bool from1904 = false;

    QString date(double days) const;
};
