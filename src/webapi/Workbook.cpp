#include "webapi/Workbook.h"

#include "base/Files.h"
#include "webapi/WorkbookXml.h"

#include <QRegularExpression>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <map>
#include <mutex>
#include <zip.h>

namespace fs = std::filesystem;
using namespace workbook;

void workbook::parse(pugi::xml_document &document, std::string_view xml)
{
    if (!document.load_buffer(xml.data(), xml.size(), pugi::parse_full | pugi::parse_ws_pcdata))
        throw Excels::Damaged("broken XML");
}

std::string workbook::print(const pugi::xml_document &document)
{
    struct : pugi::xml_writer {
        std::string text;
        void write(const void *bytes, size_t size) override { text.append(static_cast<const char *>(bytes), size); }
    } out;
    document.save(out, "", pugi::format_raw, pugi::encoding_utf8);
    return std::move(out.text);
}

namespace {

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
