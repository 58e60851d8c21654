#include "base/Debugger.h"
#include "webapi/WorkbookXml.h"

#include <QDateTime>
#include <QRegularExpression>

#include <algorithm>
#include <cmath>

using namespace workbook;

static constexpr int MaxRows = 1048576, MaxColumns = 16384;

int workbook::columnOf(pugi::xml_node cell)
{
    int column = 0;
    for (const char *c = cell.attribute("r").value(); *c >= 'A' && *c <= 'Z' && column <= MaxColumns; ++c)
        column = column * 26 + (*c - 'A' + 1);
    return column;
}

static std::string cellName(int row, int column)
{
    std::string letters;
    for (; column > 0; column = (column - 1) / 26)
        letters.insert(letters.begin(), char('A' + (column - 1) % 26));
    return letters + std::to_string(row);
}

// Characters that XML can't carry travel as _xHHHH_, and so does the beginning of a text that looks like one.
static QString escaped(QString text)
{
    static const QRegularExpression looksEscaped(QStringLiteral("_(?=x[0-9A-Fa-f]{4}_)"));
    text.replace(looksEscaped, QStringLiteral("_x005F_"));
    QString out;
    for (QChar c : text) {
        ushort code = c.unicode();
        if ((code < 0x20 && code != '\t' && code != '\n') || code >= 0xFFFE)
            out += QStringLiteral("_x%1_").arg(QString::number(code, 16).toUpper().rightJustified(4, u'0'));
        else
            out += c;
    }
    return out;
}

static QString unescaped(const char *utf8)
{
    QString text = QString::fromUtf8(utf8);
    for (qsizetype at = 0; (at = text.indexOf(QLatin1String("_x"), at)) >= 0; ++at) {
        bool hex = false;
        ushort code = at + 6 < text.size() && text[at + 6] == u'_' ? QStringView(text).mid(at + 2, 4).toUShort(&hex, 16) : 0;
        if (hex)
            text.replace(at, 7, QChar(code));
    }
    return text;
}

QString workbook::itemText(pugi::xml_node item)
{
    QString text = unescaped(item.child("t").child_value());
    for (auto run : item.children("r"))
        text += unescaped(run.child("t").child_value());
    return text;
}

QString ExcelTable::Texts::date(double days) const
{
    QTime time = QTime::fromMSecsSinceStartOfDay(int(std::llround(days * 86400) % 86400) * 1000);
    if (days < 1)
        return time.toString(QStringLiteral("H:mm:ss"));
    // The count has a 29 February 1900, which never was.
    QDate first = from1904 ? QDate(1904, 1, 1) : days < 60 ? QDate(1899, 12, 31) : QDate(1899, 12, 30);
    QDate day = first.addDays(std::llround(days * 86400) / 86400);
    return day.toString(QStringLiteral("yyyy/M/d ")) + time.toString(QStringLiteral("H:mm:ss"));
}

void ExcelTable::load(std::string_view xml)
{
    parse(document, xml);
    data = document.document_element().child("sheetData");
    if (!data)
        throw Excels::Damaged("a sheet without data");
    // Numbers may be left out: then a row or cell follows the one before.
    for (auto row : data.children("row")) {
        int number = row.attribute("r").as_int(int(rows.size()) + 1);
        if (number <= int(rows.size()) || number > MaxRows)
            throw Excels::Damaged("rows out of order");
        while (int(rows.size()) < number)
            rows.push_back({int(rows.size()) + 1, {}});
        rows.back().node = row;
        int column = 0;
        for (auto cell : row.children("c")) {
            if (!cell.attribute("r"))
                cell.append_attribute("r") = cellName(number, column + 1).c_str();
            column = columnOf(cell);
            if (std::string_view(cell.attribute("t").value()) == "s" && cell.child("v").text().as_uint() >= texts->strings.size())
                throw Excels::Damaged("a cell without its text");
        }
    }
}

// Where a range that begins or ends in a row of the file does so now.
int ExcelTable::movedFirst(int was) const
{
    if (was > int(rows.size()) + deleted)
        return was - deleted;
    return int(std::ranges::lower_bound(rows, was, {}, &Row::was) - rows.begin()) + 1;
}

int ExcelTable::movedLast(int was) const
{
    if (was > int(rows.size()) + deleted)
        return was - deleted;
    return int(std::ranges::upper_bound(rows, was, {}, &Row::was) - rows.begin());
}

std::string ExcelTable::moved(const char *text) const
{
    // Texts, references to other sheets and names match first and stay as they are.
    static const QRegularExpression reference(
        QStringLiteral(
            R"x("[^"]*"|(?:'[^']*'|[\w.]+)![$\w:]+|(?<![\w.$!])(\$?[A-Z]{1,3}\$?)(\d+)(?::(\$?[A-Z]{1,3}\$?)(\d+))?(?![\w.(]))x"),
        QRegularExpression::UseUnicodePropertiesOption);
    const QString references = QString::fromUtf8(text);
    QString out;
    qsizetype done = 0;
    for (auto it = reference.globalMatch(references); it.hasNext();) {
        auto match = it.next();
        if (!match.hasCaptured(1))
            continue;
        bool range = match.hasCaptured(3);
        int first = movedFirst(match.captured(2).toInt());
        int last = movedLast(match.captured(range ? 4 : 2).toInt());
        out += QStringView(references).mid(done, match.capturedStart() - done);
        done = match.capturedEnd();
        if (first > last)
            out += QLatin1String("#REF!");
        else
            out += match.captured(1) + QString::number(first)
                   + (range ? u':' + match.captured(3) + QString::number(last) : QString());
    }
    return (out + references.mid(done)).toStdString();
}

/// Gives rows and cells their new numbers after deletions, and whatever names them.
void ExcelTable::renumber()
{
    for (size_t i = 0; i < rows.size(); ++i) {
        const int number = int(i) + 1;
        rows[i].node.attribute("r") = number;
        for (auto cell : rows[i].node.children("c")) {
            cell.attribute("r") = cellName(number, columnOf(cell)).c_str();
            if (auto formula = cell.child("f")) {
                formulasChanged = true;
                if (formula.first_child())
                    formula.text() = moved(formula.child_value()).c_str();
                if (auto range = formula.attribute("ref"))
                    range = moved(range.value()).c_str();
            }
        }
    }

    // Merged cells, links, filters and rules name the cells that they are for.
    std::vector<pugi::xml_node> gone;
    auto move = [&](pugi::xml_node owner) {
        for (const char *name : {"ref", "sqref"}) {
            auto attribute = owner.attribute(name);
            if (!attribute)
                continue;
            const QString cells = QString::fromStdString(moved(attribute.value())).remove(QLatin1String("#REF!")).simplified();
            attribute = cells.toUtf8().constData();
            const bool single = cells.section(u':', 0, 0) == cells.section(u':', 1);
            if (cells.isEmpty() || (single && std::string_view(owner.name()) == "mergeCell"))
                gone.push_back(owner);
        }
    };
    auto sheet = document.document_element();
    for (auto list : sheet.children()) {
        if (list == data || std::string_view(list.name()) == "sheetViews")
            continue;
        move(list);
        for (auto entry : list.children())
            move(entry);
    }
    for (auto entry : gone) {
        auto list = entry.parent();
        list.remove_child(entry);
        list.remove_attribute("count");
        if (list != sheet && !list.first_child()) // none may be empty
            sheet.remove_child(list);
    }

    for (size_t i = 0; i < rows.size(); ++i)
        rows[i].was = int(i) + 1;
    deleted = 0;
}

std::string ExcelTable::save()
{
    if (deleted)
        renumber();
    document.document_element().remove_child("dimension"); // optional, and perhaps no longer true
    changed = false;
    return print(document);
}

pugi::xml_node ExcelTable::cellAt(int row, int column) const
{
    if (row < 1 || row > int(rows.size()))
        return {};
    return rows[size_t(row) - 1].node.find_child(
        [&](pugi::xml_node cell) { return columnOf(cell) == column && std::string_view(cell.name()) == "c"; });
}

/// The cell, made where missing and without a value.
pugi::xml_node ExcelTable::clearedCell(int row, int column)
{
    if (row < 1 || row > MaxRows || column < 1 || column > MaxColumns)
        throw std::out_of_range("no such cell");
    changed = true;
    if (auto cell = cellAt(row, column)) {
        formulasChanged = formulasChanged || cell.child("f");
        cell.remove_children();
        cell.remove_attribute("t");
        return cell;
    }
    while (int(rows.size()) < row)
        rows.push_back({int(rows.size()) + 1 + deleted, {}});
    auto &node = rows[size_t(row) - 1].node;
    if (!node) {
        auto next = std::find_if(rows.begin() + row, rows.end(), [](const Row &r) { return bool(r.node); });
        node = next == rows.end() ? data.append_child("row") : data.insert_child_before("row", next->node);
        node.append_attribute("r") = row;
    }
    node.remove_attribute("spans");
    auto next = node.find_child([&](pugi::xml_node cell) { return columnOf(cell) > column; });
    auto cell = next ? node.insert_child_before("c", next) : node.append_child("c");
    cell.append_attribute("r") = cellName(row, column).c_str();
    return cell;
}

QString ExcelTable::text(pugi::xml_node cell) const
{
    std::string_view type = cell.attribute("t").value();
    const char *value = cell.child("v").child_value();
    if (type == "s")
        return texts->strings[cell.child("v").text().as_uint()];
    if (type == "inlineStr")
        return itemText(cell.child("is"));
    if (type == "b")
        return *value == '1' ? QStringLiteral("True") : QStringLiteral("False");
    bool isNumber = false;
    double number = type.empty() || type == "n" ? QByteArray(value).toDouble(&isNumber) : 0;
    if (!isNumber)
        return unescaped(value);
    size_t style = cell.attribute("s").as_uint();
    if (style < texts->dates.size() && texts->dates[style] && number >= 0 && number < 2958466) // up to the year 9999
        return texts->date(number);
    if (value[std::strspn(value, "-0123456789")] == '\0')
        return QString::fromLatin1(value); // whole numbers keep all their digits
    return QString::number(number, 'g', 15);
}

int ExcelTable::NumberOfRows() const
{
    auto last = std::find_if(rows.rbegin(), rows.rend(), [&](const Row &row) {
        return bool(row.node.find_child([&](pugi::xml_node cell) { return cell.first_child() && !text(cell).isEmpty(); }));
    });
    return std::max(int(rows.rend() - last), leastRows);
}

QString ExcelTable::GetValue(int row, int column) const
{
    auto cell = cellAt(row, column);
    return cell.first_child() ? text(cell) : QString(QLatin1String(""));
}

void ExcelTable::SetValue(int row, int column, const QString &value)
{
    if (GetValue(row, column) == value)
        return;
    auto cell = clearedCell(row, column);
    if (value.isEmpty())
        return;
    cell.append_attribute("t") = "inlineStr";
    auto node = cell.append_child("is").append_child("t");
    node.append_attribute("xml:space") = "preserve";
    node.text() = escaped(value).toUtf8().constData();
}

void ExcelTable::SetValue(int row, int column, qint64 number)
{
    if (GetValue(row, column) != QString::number(number))
        clearedCell(row, column).append_child("v").text() = static_cast<long long>(number);
}

int ExcelTable::FindRow(int column, const QString &value) const
{
    for (int row = 2; row <= int(rows.size()); ++row)
        if (GetValue(row, column) == value)
            return row;
    return 0;
}

void ExcelTable::DeleteRow(int row)
{
    if (row < 1 || row > int(rows.size()))
        return;
    auto at = rows.begin() + (row - 1);
    formulasChanged = formulasChanged || at->node.find_child([](pugi::xml_node cell) { return bool(cell.child("f")); });
    data.remove_child(at->node);
    rows.erase(at);
    ++deleted;
    changed = true;
}

void ExcelTable::DeleteRows(int column, const QString &value)
{
    for (int row = NumberOfRows(); row >= 2; --row)
        if (GetValue(row, column) == value)
            DeleteRow(row);
}

void ExcelTable::DeleteAllRows()
{
    for (int row = NumberOfRows(); row >= 2; --row)
        DeleteRow(row);
}

// What an older editor of the workbook needs

int ExcelTable::NumberOfColumns() const
{
    int columns = leastColumns;
    for (const Row &row : rows)
        for (auto cell : row.node.children("c"))
            if (columnOf(cell) > columns && cell.first_child() && !text(cell).isEmpty())
                columns = columnOf(cell);
    return columns;
}

std::optional<ExcelTableCell> ExcelTable::GetCell(int row, int column) const
{
    if (!cellAt(row, column))
        return std::nullopt;
    const auto look = looks.find({rows[size_t(row) - 1].was, column});
    ExcelTableCell cell = look == looks.end() ? ExcelTableCell() : look->second;
    cell.RowIndex = row;
    cell.ColumnIndex = column;
    cell.Value = GetValue(row, column);
    return cell;
}

void ExcelTable::CorrectSize(int row, int column)
{
    leastRows = std::clamp(row, leastRows, MaxRows);
    leastColumns = std::clamp(column, leastColumns, MaxColumns);
}

void ExcelTable::SetCellTypeRow(int rowIndex, ExcelTableCellType type)
{
    if (rowIndex >= 1 && rowIndex <= int(rows.size()))
        for (auto cell : rows[size_t(rowIndex) - 1].node.children("c"))
            looks[{rows[size_t(rowIndex) - 1].was, columnOf(cell)}].Type = type;
}

void ExcelTable::SetCellTypeColumn(int columnIndex, ExcelTableCellType type, const std::optional<QStringList> &values)
{
    for (int row = 1; row <= int(rows.size()); ++row)
        if (cellAt(row, columnIndex)) {
            auto &look = looks[{rows[size_t(row) - 1].was, columnIndex}];
            look.Type = type;
            look.ValueSelected = values.value_or(look.ValueSelected);
        }
}

void ExcelTable::Clear()
{
    for (int row = 1; row <= int(rows.size()); ++row)
        for (auto cell : rows[size_t(row) - 1].node.children("c"))
            SetValue(row, columnOf(cell), QString());
}

void ExcelTable::ShowLog() const
{
    constexpr qsizetype MaxText = 1 << 20; // two far cells span billions
    QString log;
    const int rowCount = NumberOfRows(), columns = NumberOfColumns();
    for (int row = 1; row <= rowCount && log.size() < MaxText; ++row) {
        for (int column = 1; column <= columns; ++column)
            log += GetValue(row, column) + u' ';
        log += u'\n';
    }
    Debugger::Log(log.toStdString());
}
