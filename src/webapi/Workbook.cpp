#include "webapi/Workbook.h"

#include "base/Debugger.h"
#include "base/Files.h"

#include <QDateTime>
#include <QRegularExpression>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <map>
#include <mutex>
#include <zip.h>

namespace fs = std::filesystem;

namespace {

constexpr int MaxRows = 1048576, MaxColumns = 16384;

/// The parts of the file. Those that aren't written stay as they are, still compressed.
class Zip {
public:
    explicit Zip(const std::string &file)
    {
        // A copy for libzip to free: of a buffer that it doesn't own it frees the beginning all the same (1.7.3).
        void *copy = nullptr;
        if (!file.empty()) {
            if (!(copy = std::malloc(file.size())))
                throw std::bad_alloc();
            std::memcpy(copy, file.data(), file.size());
        }
        source = zip_source_buffer_create(copy, file.size(), 1, nullptr);
        archive = source ? zip_open_from_source(source, 0, nullptr) : nullptr;
        if (!archive) {
            zip_source_free(source);
            throw Excels::Damaged("no zip file");
        }
        zip_source_keep(source);
    }
    ~Zip()
    {
        if (archive)
            zip_discard(archive);
        zip_source_free(source);
    }
    Zip(const Zip &) = delete;
    Zip &operator=(const Zip &) = delete;

    bool has(const std::string &part) const { return written.contains(part) || zip_name_locate(archive, part.c_str(), 0) >= 0; }

    std::string read(const std::string &part) const
    {
        if (auto it = written.find(part); it != written.end())
            return it->second;
        std::unique_ptr<zip_file_t, int (*)(zip_file_t *)> entry(zip_fopen(archive, part.c_str(), 0), zip_fclose);
        std::string bytes;
        char block[65536];
        zip_int64_t n = -1;
        while (entry && (n = zip_fread(entry.get(), block, sizeof block)) > 0)
            bytes.append(block, size_t(n));
        if (n < 0)
            throw Excels::Damaged("can't read " + part);
        return bytes;
    }

    void write(const std::string &part, std::string bytes) { written[part] = std::move(bytes); }

    void remove(const std::string &part)
    {
        if (auto at = zip_name_locate(archive, part.c_str(), 0); at >= 0)
            zip_delete(archive, zip_uint64_t(at));
    }

    std::string save()
    {
        for (auto &[part, bytes] : written) {
            auto *content = zip_source_buffer(archive, bytes.data(), bytes.size(), 0);
            if (zip_file_add(archive, part.c_str(), content, ZIP_FL_OVERWRITE | ZIP_FL_ENC_UTF_8) < 0) {
                zip_source_free(content);
                throw std::runtime_error("can't write " + part);
            }
        }
        if (zip_close(archive) != 0)
            throw std::runtime_error(std::string("can't write the workbook: ") + zip_strerror(archive));
        archive = nullptr;
        zip_stat_t info;
        if (zip_source_open(source) != 0 || zip_source_stat(source, &info) != 0)
            throw std::runtime_error("can't write the workbook");
        std::string file(info.size, '\0');
        auto n = zip_source_read(source, file.data(), file.size());
        zip_source_close(source);
        if (n != zip_int64_t(file.size()))
            throw std::runtime_error("can't write the workbook");
        return file;
    }

private:
    zip_source_t *source;
    zip_t *archive;
    std::map<std::string, std::string> written;
};

void parse(pugi::xml_document &document, std::string_view xml)
{
    if (!document.load_buffer(xml.data(), xml.size(), pugi::parse_full | pugi::parse_ws_pcdata))
        throw Excels::Damaged("broken XML");
}

std::string print(const pugi::xml_document &document)
{
    struct : pugi::xml_writer {
        std::string text;
        void write(const void *bytes, size_t size) override { text.append(static_cast<const char *>(bytes), size); }
    } out;
    document.save(out, "", pugi::format_raw, pugi::encoding_utf8);
    return std::move(out.text);
}

constexpr char RelationKinds[] = "http://schemas.openxmlformats.org/officeDocument/2006/relationships";

/// What a part refers to: other parts by id and by kind.
struct Relations {
    std::string folder, part;
    pugi::xml_document document;

    Relations(const Zip &zip, const fs::path &owner)
        : folder(owner.parent_path()), part(owner.parent_path() / "_rels" / (owner.filename().string() + ".rels"))
    {
        parse(document, zip.read(part));
    }

    pugi::xml_node byKind(std::string_view kind) const
    {
        return document.document_element().find_child([&](pugi::xml_node relation) {
            return std::string_view(relation.attribute("Type").value()).ends_with("/" + std::string(kind));
        });
    }
    pugi::xml_node byId(const char *id) const { return document.document_element().find_child_by_attribute("Id", id); }

    std::string target(pugi::xml_node relation) const
    {
        return ("/" / fs::path(folder) / relation.attribute("Target").value()).lexically_normal().relative_path();
    }
};

/// The workbook part with its list of sheets.
struct Book {
    std::string part;
    pugi::xml_document document;
    Relations relations;

    explicit Book(const Zip &zip) : part(partIn(zip)), relations(zip, part) { parse(document, zip.read(part)); }

    pugi::xml_node sheets() const { return document.document_element().child("sheets"); }
    static const char *relationOf(pugi::xml_node sheet)
    {
        // The prefix is the writer's choice.
        return sheet.find_attribute([](pugi::xml_attribute a) { return std::string_view(a.name()).ends_with(":id"); }).value();
    }

private:
    static std::string partIn(const Zip &zip)
    {
        Relations root(zip, "");
        return root.target(root.byKind("officeDocument"));
    }
};

void startEmpty(Zip &zip)
{
    zip.write(
        "[Content_Types].xml",
        R"(<?xml version="1.0" encoding="UTF-8" standalone="yes"?><Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Default Extension="xml" ContentType="application/xml"/><Override PartName="/xl/workbook.xml" ContentType="application/vnd.openxmlformats-officedocument.spreadsheetml.sheet.main+xml"/></Types>)");
    zip.write(
        "_rels/.rels",
        R"(<?xml version="1.0" encoding="UTF-8" standalone="yes"?><Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"><Relationship Id="rId1" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/officeDocument" Target="xl/workbook.xml"/></Relationships>)");
    zip.write(
        "xl/_rels/workbook.xml.rels",
        R"(<?xml version="1.0" encoding="UTF-8" standalone="yes"?><Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"/>)");
    zip.write(
        "xl/workbook.xml",
        R"(<?xml version="1.0" encoding="UTF-8" standalone="yes"?><workbook xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"><sheets/></workbook>)");
}

constexpr char EmptySheet[] =
    R"(<?xml version="1.0" encoding="UTF-8" standalone="yes"?><worksheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"><sheetData/></worksheet>)";

/// Lists a new sheet in the workbook and gives its part.
std::string addSheet(const Zip &zip, Book &book, pugi::xml_document &types, const QString &name)
{
    std::string part, id;
    for (int n = 1; part.empty() || zip.has(part); ++n)
        part = "xl/worksheets/sheet" + std::to_string(n) + ".xml";
    for (int n = 1; id.empty() || book.relations.byId(id.c_str()); ++n)
        id = "rId" + std::to_string(n);

    auto type = types.document_element().append_child("Override");
    type.append_attribute("PartName") = ("/" + part).c_str();
    type.append_attribute("ContentType") = "application/vnd.openxmlformats-officedocument.spreadsheetml.worksheet+xml";

    auto relation = book.relations.document.document_element().append_child("Relationship");
    relation.append_attribute("Id") = id.c_str();
    relation.append_attribute("Type") = (std::string(RelationKinds) + "/worksheet").c_str();
    relation.append_attribute("Target") = ("/" + part).c_str();

    int number = 0;
    for (auto sheet : book.sheets().children("sheet"))
        number = std::max(number, sheet.attribute("sheetId").as_int());
    auto sheet = book.sheets().append_child("sheet");
    sheet.append_attribute("name") = name.toUtf8().constData();
    sheet.append_attribute("sheetId") = number + 1;
    sheet.append_attribute("xmlns:r") = RelationKinds;
    sheet.append_attribute("r:id") = id.c_str();
    return part;
}

/// Excel keeps a list of all formula cells, which it makes anew when missing but takes a wrong one for damage.
void dropFormulaList(Zip &zip, Book &book, pugi::xml_document &types)
{
    auto relation = book.relations.byKind("calcChain");
    if (!relation)
        return;
    std::string part = book.relations.target(relation);
    zip.remove(part);
    relation.parent().remove_child(relation);
    auto root = types.document_element();
    root.remove_child(root.find_child_by_attribute("PartName", ("/" + part).c_str()));
}

int columnOf(pugi::xml_node cell)
{
    int column = 0;
    for (const char *c = cell.attribute("r").value(); *c >= 'A' && *c <= 'Z' && column <= MaxColumns; ++c)
        column = column * 26 + (*c - 'A' + 1);
    return column;
}

std::string cellName(int row, int column)
{
    std::string letters;
    for (; column > 0; column = (column - 1) / 26)
        letters.insert(letters.begin(), char('A' + (column - 1) % 26));
    return letters + std::to_string(row);
}

// Characters that XML can't carry travel as _xHHHH_, and so does the beginning of a text that looks like one.
QString escaped(QString text)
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

QString unescaped(const char *utf8)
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

/// The text of a string item: its own or that of its runs, without reading aids.
QString itemText(pugi::xml_node item)
{
    QString text = unescaped(item.child("t").child_value());
    for (auto run : item.children("r"))
        text += unescaped(run.child("t").child_value());
    return text;
}

bool isDateFormat(int id, const QString &code)
{
    if (code.isEmpty())
        return (id >= 14 && id <= 22) || (id >= 27 && id <= 36) || (id >= 45 && id <= 47) || (id >= 50 && id <= 58);
    static const QRegularExpression literals(QStringLiteral(R"("[^"]*"|\\.|\[(?![hms])[^\]]*\])"),
                                             QRegularExpression::CaseInsensitiveOption);
    static const QRegularExpression fields(QStringLiteral("[ymdhs]"), QRegularExpression::CaseInsensitiveOption);
    return QString(code).remove(literals).contains(fields);
}

}

/// What the cells refer to.
struct ExcelTable::Texts {
    std::vector<QString> strings;
    std::vector<bool> dates; // by cell style
    bool from1904 = false;

    QString date(double days) const
    {
        QTime time = QTime::fromMSecsSinceStartOfDay(int(std::llround(days * 86400) % 86400) * 1000);
        if (days < 1)
            return time.toString(QStringLiteral("H:mm:ss"));
        // The count has a 29 February 1900, which never was.
        QDate first = from1904 ? QDate(1904, 1, 1) : days < 60 ? QDate(1899, 12, 31) : QDate(1899, 12, 30);
        QDate day = first.addDays(std::llround(days * 86400) / 86400);
        return day.toString(QStringLiteral("yyyy/M/d ")) + time.toString(QStringLiteral("H:mm:ss"));
    }
};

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

Excels::Excels(std::string bytes) : file(std::move(bytes))
{
    Zip zip(file);
    Book book(zip);
    auto texts = std::make_shared<ExcelTable::Texts>();
    texts->from1904 = book.document.document_element().child("workbookPr").attribute("date1904").as_bool();
    if (auto strings = book.relations.byKind("sharedStrings")) {
        pugi::xml_document document;
        parse(document, zip.read(book.relations.target(strings)));
        for (auto item : document.document_element().children("si"))
            texts->strings.push_back(itemText(item));
    }
    if (auto styles = book.relations.byKind("styles")) {
        pugi::xml_document document;
        parse(document, zip.read(book.relations.target(styles)));
        auto root = document.document_element();
        std::map<int, QString> codes;
        for (auto format : root.child("numFmts").children("numFmt"))
            codes[format.attribute("numFmtId").as_int()] = QString::fromUtf8(format.attribute("formatCode").value());
        for (auto style : root.child("cellXfs").children("xf")) {
            int id = style.attribute("numFmtId").as_int();
            texts->dates.push_back(isDateFormat(id, codes[id]));
        }
    }
    for (auto sheet : book.sheets().children("sheet")) {
        auto relation = book.relations.byId(Book::relationOf(sheet));
        if (!std::string_view(relation.attribute("Type").value()).ends_with("/worksheet"))
            continue; // a chart on a sheet of its own
        auto &table = Tables.emplace_back();
        table.TableName = QString::fromUtf8(sheet.attribute("name").value());
        table.part = book.relations.target(relation);
        table.texts = texts;
        table.load(zip.read(table.part));
    }
}

ExcelTable *Excels::Find(const QString &name)
{
    auto it = std::ranges::find(Tables, name, &ExcelTable::TableName);
    return it == Tables.end() ? nullptr : &*it;
}

ExcelTable &Excels::AddTable(const QString &name)
{
    auto &table = Tables.emplace_back();
    table.TableName = name;
    table.texts = std::make_shared<ExcelTable::Texts>();
    table.load(EmptySheet);
    table.changed = true;
    return table;
}

bool Excels::Changed() const { return std::ranges::any_of(Tables, &ExcelTable::changed); }

std::string Excels::Save()
{
    Zip zip(file);
    if (file.empty())
        startEmpty(zip);
    Book book(zip);
    pugi::xml_document types;
    parse(types, zip.read("[Content_Types].xml"));
    bool listsChanged = false, formulasChanged = false;
    for (auto &table : Tables) {
        if (!table.changed)
            continue;
        if (table.part.empty()) {
            table.part = addSheet(zip, book, types, table.TableName);
            listsChanged = true;
        }
        zip.write(table.part, table.save());
        formulasChanged = formulasChanged || table.formulasChanged;
    }
    if (formulasChanged && book.relations.byKind("calcChain")) {
        dropFormulaList(zip, book, types);
        listsChanged = true;
    }
    if (listsChanged) {
        zip.write("[Content_Types].xml", print(types));
        zip.write(book.part, print(book.document));
        zip.write(book.relations.part, print(book.relations.document));
    }
    return file = zip.save();
}

namespace {

// Readers need no lock, as the file is replaced at once.
std::mutex &writing()
{
    static std::mutex lock;
    return lock;
}

void setAside(const fs::path &path, const char *why)
{
    base::setAside(path, why);
    if (fs::exists(path))
        throw std::runtime_error("can't set aside " + path.filename().string());
}

}

Excels ExcelHelper::LoadExcel(const QString &path)
{
    const fs::path file = path.toStdString();
    auto bytes = base::readFile(file);
    if (!bytes)
        return {};
    try {
        return Excels(*bytes);
    } catch (const Excels::Damaged &damage) {
        std::lock_guard guard(writing());
        if (base::readFile(file) == bytes) // nobody has replaced it since
            setAside(file, damage.what());
        throw;
    }
}

void ExcelHelper::ChangeExcel(const QString &path, const std::function<void(Excels &)> &change)
{
    const fs::path file = path.toStdString();
    std::lock_guard guard(writing());
    Excels book;
    if (auto bytes = base::readFile(file)) {
        try {
            book = Excels(std::move(*bytes));
        } catch (const Excels::Damaged &damage) {
            setAside(file, damage.what());
        }
    }
    change(book);
    if (book.Changed())
        base::writeFile(file, book.Save());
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

void Excels::ShowLog() const
{
    for (const ExcelTable &table : Tables)
        table.ShowLog();
}

void ExcelHelper::SaveExcel(const Excels &xls, const QString &path)
{
    Excels copy;
    for (const ExcelTable &table : xls.Tables) {
        ExcelTable &sheet = copy.AddTable(table.TableName);
        for (int row = 1; row <= int(table.rows.size()); ++row)
            for (auto cell : table.rows[size_t(row) - 1].node.children("c"))
                sheet.SetValue(row, columnOf(cell), table.GetValue(row, columnOf(cell)));
    }
    std::lock_guard guard(writing());
    base::writeFile(path.toStdString(), copy.Save());
}

Excels ExcelHelper::CreateExcel(const QString &path)
{
    Excels book;
    book.AddTable(QStringLiteral("sheet"));
    SaveExcel(book, path);
    return book;
}
