#include "Database.h"

#include "base/Debugger.h"
#include "messaging/Wire.h"

#include <sqlite3.h>

#include <algorithm>
#include <stdexcept>
#include <thread>

namespace server {

namespace {

// For searches, which must not find what a name hides.
void shownName(sqlite3_context *context, int, sqlite3_value **values)
{
    const auto name = reinterpret_cast<const char *>(sqlite3_value_text(values[0]));
    const QByteArray shown = im::shownName(QString::fromUtf8(name)).toUtf8();
    sqlite3_result_text(context, shown.constData(), int(shown.size()), SQLITE_TRANSIENT);
}

constexpr int BusyMs = 1000;
constexpr int LogPages = 1000;

// Reads that follow one another without a gap would keep the log from starting anew, so whoever fills it waits for them. A
// program that copies the database reads for long, and isn't waited for.
int keepLogShort(void *knownPages, sqlite3 *handle, const char *, int pages)
{
    const int before = std::exchange(*static_cast<int *>(knownPages), pages);
    if (pages / LogPages > before / LogPages) {
        sqlite3_busy_timeout(handle, 200);
        sqlite3_wal_checkpoint_v2(handle, nullptr, SQLITE_CHECKPOINT_RESTART, nullptr, nullptr);
        sqlite3_busy_timeout(handle, BusyMs);
    }
    return SQLITE_OK;
}

thread_local Database::Reading *threadsReading = nullptr;

}

Database::Connection::Connection(const std::filesystem::path &file, int flags)
{
    // SQLite's count of its memory lets one thread in.
    [[maybe_unused]] static const int uncounted = sqlite3_config(SQLITE_CONFIG_MEMSTATUS, 0);
    int result = sqlite3_open_v2(file.c_str(), &handle, flags, nullptr);
    sqlite3_busy_timeout(handle, BusyMs);
    if (result == SQLITE_OK)
        result = sqlite3_exec(handle, "PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL", nullptr, nullptr, nullptr);
    if (result != SQLITE_OK) {
        std::string why = sqlite3_errmsg(handle); // of a full disk no more than "disk I/O error"
        if (const int reason = sqlite3_system_errno(handle))
            why += ", " + std::generic_category().message(reason);
        sqlite3_close(handle);
        throw std::runtime_error("can't open " + file.string() + ": " + why);
    }
    sqlite3_create_function(handle, "shownName", 1, SQLITE_UTF8 | SQLITE_DETERMINISTIC, nullptr, shownName, nullptr, nullptr);
}

Database::Connection::~Connection()
{
    while (sqlite3_stmt *statement = sqlite3_next_stmt(handle, nullptr))
        sqlite3_finalize(statement);
    sqlite3_close(handle);
}

void Database::Connection::check(int result) const
{
    if (result != SQLITE_OK)
        throw std::runtime_error(std::string("database: ") + sqlite3_errmsg(handle));
}

Database::Database(const std::filesystem::path &file)
    : file(file), writer(file, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE),
      readers(std::max(4u, std::thread::hardware_concurrency()))
{
    sqlite3_wal_hook(writer.handle, keepLogShort, &logPages);
}

Database::~Database() = default;

Database::Connection &Database::connection()
{
    return threadsReading && &threadsReading->db == this ? *threadsReading->connection : writer;
}

int Database::changes() { return sqlite3_changes(connection().handle); }
qint64 Database::lastId() { return sqlite3_last_insert_rowid(connection().handle); }

Database::Reading::Reading(Database &db) : db(db), turn(db.readers)
{
    {
        const std::lock_guard guard(db.poolLock);
        if (!db.pool.empty()) {
            connection = std::move(db.pool.back());
            db.pool.pop_back();
        }
    }
    if (!connection)
        connection = std::make_unique<Connection>(db.file, SQLITE_OPEN_READONLY);
    connection->check(sqlite3_exec(connection->handle, "BEGIN", nullptr, nullptr, nullptr));
    threadsReading = this;
}

Database::Reading::~Reading()
{
    threadsReading = nullptr;
    if (sqlite3_exec(connection->handle, "COMMIT", nullptr, nullptr, nullptr) != SQLITE_OK)
        return;
    const std::lock_guard guard(db.poolLock);
    db.pool.push_back(std::move(connection));
}

Database::Transaction::Transaction(Database &db) : db(db), guard(db.lock) { db.run(Begin); }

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

Database::Statement::Statement(Connection &connection, const QByteArray &sql)
    : connection(connection), sql(sql), statement(connection.statements.take(sql))
{
    if (!statement)
        check(sqlite3_prepare_v3(connection.handle, sql.constData(), int(sql.size()), SQLITE_PREPARE_PERSISTENT, &statement,
                                 nullptr));
}

Database::Statement::~Statement()
{
    sqlite3_reset(statement);
    sqlite3_clear_bindings(statement);
    connection.statements.insert(sql, statement);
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
