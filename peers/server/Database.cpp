#include "Database.h"

#include "base/Debugger.h"
#include "messaging/Wire.h"

#include <sqlite3.h>

#include <stdexcept>

namespace server {

namespace {

// For searches, which must not find what a name hides.
void shownName(sqlite3_context *context, int, sqlite3_value **values)
{
    const auto name = reinterpret_cast<const char *>(sqlite3_value_text(values[0]));
    const QByteArray shown = im::shownName(QString::fromUtf8(name)).toUtf8();
    sqlite3_result_text(context, shown.constData(), int(shown.size()), SQLITE_TRANSIENT);
}

}

Database::Database(const std::filesystem::path &file)
{
    int result = sqlite3_open(file.c_str(), &db);
    sqlite3_busy_timeout(db, 1000);
    if (result == SQLITE_OK) // exclusive: a second server would close the live rooms of the first
        result = sqlite3_exec(db, "PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL",
                              nullptr, nullptr, nullptr);
    if (result != SQLITE_OK) {
        std::string why = sqlite3_errmsg(db);
        sqlite3_close(db);
        throw std::runtime_error("can't open " + file.string() + ": " + why);
    }
    sqlite3_create_function(db, "shownName", 1, SQLITE_UTF8 | SQLITE_DETERMINISTIC, nullptr, shownName, nullptr, nullptr);
}

Database::~Database() { sqlite3_close(db); }

int Database::changes() const { return sqlite3_changes(db); }
qint64 Database::lastId() const { return sqlite3_last_insert_rowid(db); }

Database::Transaction::Transaction(Database &db) : db(db), guard(db.lock) { db.run("BEGIN"); }

void Database::Transaction::commit()
{
    db.run("COMMIT");
    open = false;
}

Database::Transaction::~Transaction()
{
    if (!open)
        return;
    try {
        db.run("ROLLBACK");
    } catch (const std::exception &error) { // SQLite may have rolled back by itself
        Debugger::LogWarning(error.what());
    }
}

Database::Statement::Statement(sqlite3 *db, const QByteArray &sql) : db(db)
{
    check(sqlite3_prepare_v2(db, sql.constData(), int(sql.size()), &statement, nullptr));
}

Database::Statement::~Statement() { sqlite3_finalize(statement); }

void Database::Statement::check(int result) const
{
    if (result != SQLITE_OK)
        throw std::runtime_error(std::string("database: ") + sqlite3_errmsg(db));
}

void Database::Statement::bind(int at, qint64 value) { check(sqlite3_bind_int64(statement, at, value)); }

void Database::Statement::bind(int at, const QString &value)
{
    if (value.isNull())
        return check(sqlite3_bind_null(statement, at));
    QByteArray text = value.toUtf8();
    check(sqlite3_bind_text(statement, at, text.constData(), int(text.size()), SQLITE_TRANSIENT));
}

void Database::Statement::bind(int at, const QByteArray &value)
{
    check(value.isNull() ? sqlite3_bind_null(statement, at)
                         : sqlite3_bind_blob(statement, at, value.constData(), int(value.size()), SQLITE_TRANSIENT));
}

void Database::Statement::bind(int at, const QDateTime &value)
{
    bind(at, value.isValid() ? api::toJson(value).toString() : QString());
}

bool Database::Statement::step()
{
    int result = sqlite3_step(statement);
    if (result != SQLITE_ROW && result != SQLITE_DONE)
        check(result);
    return result == SQLITE_ROW;
}

int Database::Statement::column(const char *name) const
{
    for (int at = sqlite3_column_count(statement) - 1; at >= 0; --at)
        if (qstrcmp(sqlite3_column_name(statement, at), name) == 0)
            return at;
    return -1;
}

void Database::Statement::get(int at, qint64 &value) const { value = sqlite3_column_int64(statement, at); }
void Database::Statement::get(int at, int &value) const { value = sqlite3_column_int(statement, at); }

void Database::Statement::get(int at, QString &value) const
{
    auto text = reinterpret_cast<const char *>(sqlite3_column_text(statement, at));
    value = text ? QString::fromUtf8(text, sqlite3_column_bytes(statement, at)) : QString();
}

void Database::Statement::get(int at, QByteArray &value) const
{
    value = QByteArray();
    if (sqlite3_column_type(statement, at) == SQLITE_NULL)
        return;
    auto bytes = static_cast<const char *>(sqlite3_column_blob(statement, at));
    value = QByteArray(bytes ? bytes : "", sqlite3_column_bytes(statement, at));
}

void Database::Statement::get(int at, QDateTime &value) const
{
    QString text;
    get(at, text);
    api::fromJson(text.isNull() ? QJsonValue() : QJsonValue(text), value);
}

}
