#pragma once
// .xlsx workbooks: every cell read as text, changes made in place. What isn't changed (other sheets, styles,
// shared strings, formulas, unknown parts) keeps its bytes.
#include <QStringList>

#include <functional>
#include <list>
#include <map>
#include <memory>
#include <optional>
#include <pugixml.hpp>
#include <stdexcept>
#include <string>
#include <vector>

/// How an older editor would show a cell. Nothing stores it.
enum class ExcelTableCellType { None = 0, TextField = 1, Label = 2, Popup = 3 };
struct ExcelTableCell {
    int RowIndex = 0, ColumnIndex = 0;
    QString Value;
    QStringList ValueSelected; ///< the choices of a Popup
    float width = 50;
    ExcelTableCellType Type = ExcelTableCellType::TextField;
};

/// One sheet. Rows and columns count from 1.
class ExcelTable {
public:
    QString TableName;

    /// Up to the last row in which something is written; 0 for an empty sheet.
    int NumberOfRows() const;
    /// "" where there is nothing. Numbers without formatting, dates as year/month/day hour:minute:second. A formula gives
    /// what the last spreadsheet program made of it.
    QString GetValue(int row, int column) const;
    /// The cell keeps its style.
    void SetValue(int row, int column, const QString &text);
    void SetValue(int row, int column, qint64 number);
    /// The first row below the header whose column holds just this text; 0 when there is none.
    int FindRow(int column, const QString &text) const;
    /// The rows below move up, with this sheet's merged cells and formulas. References from other sheets, notes and
    /// drawings stay where they are.
    void DeleteRow(int row);
    /// Deletes every row below the header whose column holds just this text.
    void DeleteRows(int column, const QString &text);
    /// Leaves the header only.
    void DeleteAllRows();

    // What only that editor needs. Nothing calls it.
    int NumberOfColumns() const;
    /// Nothing where the sheet has no cell.
    std::optional<ExcelTableCell> GetCell(int row, int column) const;
    /// Counts at least so many rows and columns.
    void CorrectSize(int row, int column);
    void SetCellTypeRow(int rowIndex, ExcelTableCellType type);
    void SetCellTypeColumn(int columnIndex, ExcelTableCellType type, const std::optional<QStringList> &values = {});
    /// Empties all cells, the header too.
    void Clear();
    void ShowLog() const;

private:
    friend class Excels;
    friend class ExcelHelper;
    struct Texts;
    struct Row {
        int was; // its number in the file
        pugi::xml_node node;
    };
    void load(std::string_view xml);
    std::string save();
    void renumber();
    int movedFirst(int was) const;
    int movedLast(int was) const;
    std::string moved(const char *text) const;
    pugi::xml_node cellAt(int row, int column) const;
    pugi::xml_node clearedCell(int row, int column);
    QString text(pugi::xml_node cell) const;

    std::string part; // its place in the file; "" for a new sheet
    std::shared_ptr<const Texts> texts;
    pugi::xml_document document;
    pugi::xml_node data;
    std::vector<Row> rows; // rows[0] is row 1
    int deleted = 0;
    bool changed = false, formulasChanged = false;
    int leastRows = 0, leastColumns = 0;
    std::map<std::pair<int, int>, ExcelTableCell> looks; // by Row::was and column
};

class Excels {
public:
    struct Damaged : std::runtime_error {
        using std::runtime_error::runtime_error;
    };

    /// A new workbook without sheets.
    Excels() = default;
    /// Throws Damaged when the bytes aren't a whole workbook.
    explicit Excels(std::string file);

    std::list<ExcelTable> Tables;
    /// The first sheet of exactly this name, or null.
    ExcelTable *Find(const QString &name);
    ExcelTable &AddTable(const QString &name);

    bool Changed() const;
    /// The file with all changes.
    std::string Save();

    // Nothing calls these.
    void CleadeTable() { Tables.clear(); }
    void ShowLog() const;

private:
    std::string file;
};

class ExcelHelper {
public:
    /// A missing file gives a workbook without sheets. A damaged or foreign one is set aside and throws Excels::Damaged.
    static Excels LoadExcel(const QString &path);
    /// Opens or starts the workbook, lets `change` edit it and saves it when it did. Other changes wait meanwhile, so
    /// don't nest them; make many changes in one call. A damaged or foreign file is set aside first.
    static void ChangeExcel(const QString &path, const std::function<void(Excels &)> &change);

    /// Puts a new workbook in place of the file, with these sheets and nothing but the texts of their cells. Nothing calls
    /// these two.
    static void SaveExcel(const Excels &xls, const QString &path);
    /// Saves a workbook with the empty sheet "sheet".
    static Excels CreateExcel(const QString &path);
};
