// A stranger asks every call of the server, also those that are yet to come, for whatever four children have.
//
// Each child has a row in every table, with a word of its own in every column. If your new call makes this fail, it must ask
// whose the row is (`call.userId`) before it tells or changes anything. What everybody may know is listed here.
//
// The fixtures are those of server_test.cpp, which comes before this file in their one unit.
#include "peers/server/Api.h"

#include <QJsonDocument>
#include <QTemporaryDir>
#include <gtest/gtest.h>

#include <set>

namespace {

struct Person {
    qint64 id;                     // also of each of the person's records: so it fits wherever an id can stand
    QMap<QString, QString> states; // columns whose value has a meaning, in SQL
};
const Person Children[]{
    {900000001, // shows all that one can show
     {{"CreativeCenter.Published", "1"},
      {"LiveRoom.Status", "'Online'"},
      {"PlayInfo.GameTypeId", "1"}, // the game with a ranking
      {"User.SubscribeOpen", "1"},
      {"User.Teacher", "1"}}},
    {900000002, {{"CreativeCenter.Published", "0"}, {"PlayInfo.CreateTime", "datetime('now')"}}}, // a draft; this week's practice
    {900000003, {{"CreativeCenter.Published", "2"}, {"Comment.CollectionEnumId", "21"}}},         // in review; on a result
    {900000004, {{"CreativeCenter.Published", "1"}, {"CreativeCenter.Deleted", "1"}}},
};
const Person Stranger{900000009, {{"UploadFile.FileType", "3"}}}; // has the keys for a work
const QMap<QString, QString> EverybodysStates{
    {"CollectionEnumId", "24"}, {"Deleted", "0"},          {"Enable", "1"},
    {"FileType", "4"},          {"User.Password", "NULL"}, // which is in a table of its own
};
/// What calls take besides ids: kinds, states and pages.
const int Kinds[]{0, 1, 2, 3, 4, 21, 24};

/// What everybody may know of each child, by table ...
const QMap<QString, QString> Public{
    {"User",
     "NickName HeaderImg HeaderThumImg CoverImg Summary VideoUrl Organization CreateTime UpdateTime IDS Level LevelExp "
     "Experience Achievement Teacher SubscribeOpen OpenExperience MonthPrice SeasonDiscount HalfYearDiscount YearDiscount"},
    {"DriverConfig", "Config CreateTime"}, // a piano is shared
};
/// ... and of the first one's offer, public work, open live room and place in a ranking. That tells no grade above 99, so
/// none of those that are planted.
const QMap<QString, QString> Shown{
    {"User", "Address DetailsImg"},
    {"CreativeCenter", "HeadLine PY PYJX PosterImg Tags Address Duration Hot IDS PlayDataLength PlayFilePath SecretCode VideoUrl "
                       "VideoTime VideoOffset CreateTime UpdateTime PublishTime"},
    {"LiveRoom", "Title Profile CoverImg Clout Online MaxOnline TcpIp TcpPort Key1 Key2 Key3 Key4 IDS CreateTime UpdateTime "
                 "StartTime EndTime"},
    {"Comment", "Title Content IDS CreateTime"},
};
/// What a stranger may change: whoever sets up a piano last is right, and a look at a work counts.
const QStringList Changing{"DriverConfig", "CreativeCenter.PlayCount"};

struct Column {
    QString table, name, type;

    QString fullName() const { return table + u'.' + name; }
    bool isNumber() const { return type == "INTEGER"; }
    /// Whether calls find rows by it.
    bool isId() const
    {
        static const QStringList texts{"GroupId", "Hash", "Mac", "key_cachepath"};
        return isNumber() ? name.endsWith("id", Qt::CaseInsensitive) : type == "TEXT" && texts.contains(name);
    }
    /// One that can't be mixed up, but for 0. A day fits into all columns of texts, also of times and of paths.
    QString word(qint64 at) const
    {
        constexpr qint64 First = 2'100'000'000, Apart = 1000; // some get counted up
        return isNumber() ? QString::number(at ? First + Apart * at : 1) : QDate(1000, 1, 1).addDays(at).toString(Qt::ISODate);
    }
};

struct Table {
    QString name, owner; // the column with the owner's id
    QList<Column> columns;
};

QList<Table> tablesOfPeople(server::Database &db)
{
    QList<Table> tables;
    for (const QString &name : db.values<QString>("SELECT name FROM sqlite_master WHERE type = 'table'")) {
        if (QStringList{"Music", "Chapter", "KeyMark", "sqlite_sequence"}.contains(name)) // nobody's
            continue;
        Table table{name, {}, {}};
        for (const QString &column : db.values<QString>("SELECT name || ' ' || type FROM pragma_table_info(?)", name)) {
            table.columns += Column{name, column.section(u' ', 0, 0), column.section(u' ', 1)};
            if (column.startsWith(name == "User" ? "Id " : "UserId ", Qt::CaseInsensitive))
                table.owner = table.columns.last().name;
        }
        if (table.owner.isEmpty())
            ADD_FAILURE() << "Whose are the rows of the table " << text(name) << "? It has no UserId: say it here.";
        else
            tables += table;
    }
    return tables;
}

struct Planted {
    QString column;
    qint64 childId;
    bool isPublic, isTold = false;
};
using Words = std::map<QByteArray, Planted>; // as they stand in an answer

/// Gives a row in each table to a child, or to the stranger, whose words don't matter.
void plant(server::Database &db, const QList<Table> &tables, const Person &person, Words *words = nullptr)
{
    for (const Table &table : tables) {
        const QStringList shown =
            (Public[table.name] + u' ' + (person.id == Children[0].id ? Shown[table.name] : QString())).split(u' ');
        QStringList names, values;
        for (const Column &column : table.columns) {
            QString value = person.states.value(column.fullName(),
                                                EverybodysStates.value(column.fullName(), EverybodysStates.value(column.name)));
            if (value.isEmpty() && column.isId())
                value = QString::number(person.id);
            if (value.isEmpty()) {
                const QString word = column.word(words ? qint64(words->size()) + 1 : 0);
                value = QStringLiteral("CAST('%1' AS %2)").arg(word, column.type);
                if (words)
                    words->insert({column.type == "BLOB" ? word.toLatin1().toBase64() : word.toLatin1(),
                                   {column.fullName(), person.id, shown.contains(column.name)}});
            }
            names += u'"' + column.name + u'"';
            values += value;
        }
        db.run(
            QStringLiteral("INSERT INTO \"%1\" (%2) VALUES (%3)").arg(table.name, names.join(u','), values.join(u',')).toUtf8());
    }
}

/// All that the children have, as "User.RealName 900000001 '1000-01-07'".
std::set<QString> belongings(server::Database &db, const QList<Table> &tables)
{
    std::set<QString> all;
    for (const Table &table : tables)
        for (const Column &column : table.columns) {
            if (Changing.contains(table.name) || Changing.contains(column.fullName()))
                continue;
            const QString values = "SELECT '%1.%2 ' || %3 || ' ' || quote(\"%2\") FROM \"%1\" WHERE %3 BETWEEN ? AND ?";
            for (const QString &value : db.values<QString>(values.arg(table.name, column.name, table.owner).toUtf8(),
                                                           std::begin(Children)->id, std::rbegin(Children)->id))
                all.insert(value);
        }
    return all;
}

/// Has the columns of all tables as fields. If your call reads a field that is none of them, name it in the first line, or it
/// stays 0 there and nothing is found. Only columns that the server sets itself have two types.
QJsonObject bodyWith(const QList<Table> &tables, qint64 id, qint64 otherIds)
{
    QJsonObject body{{"page", 1}, {"limit", 100}, {"SearchParams", QString::number(id)}};
    for (const Table &table : tables)
        for (const Column &column : table.columns) {
            const QString any = column.isId() ? QString::number(column.name == "Id" ? id : otherIds) : column.word(0),
                          fitting = EverybodysStates.value(column.name, any);
            const QJsonValue value = column.isNumber() ? QJsonValue(fitting.toLongLong()) : QJsonValue(fitting);
            const bool isClear = !body.contains(column.name) || body[column.name].type() == value.type();
            body[column.name] = isClear && column.type != "BLOB" ? value : QJsonValue();
        }
    return body;
}

}

TEST(Server, AStrangerLearnsAndChangesNothingOfAChild)
{
    const QTemporaryDir folder;
    const std::filesystem::path data = folder.path().toStdString();
    server::Api api({.data = data,
                     .keys = Web::get().path("keys"),
                     .say = [](const QString &) {},
                     .sampleWorks = false,
                     .groupRole = [](qint64 user, const QString &group) { return group == QString::number(user) ? 400 : 0; },
                     .sampleAccounts = false});
    server::Database db(data / "server.db");
    const QList<Table> tables = tablesOfPeople(db);
    Words words;
    {
        server::Database::Transaction transaction(api.db);
        for (const Person &child : Children)
            plant(api.db, tables, child, &words);
        plant(api.db, tables, Stranger);
        api.db.run("UPDATE Token SET Hash = ? WHERE UserId = ?", server::hashToken("token"), Stranger.id);
        transaction.commit();
    }

    std::map<QString, std::map<QString, qint64>> told, changed; // by call: columns, each with a child
    std::set<QString> before = belongings(db, tables);
    auto version = db.value<qint64>("PRAGMA data_version"); // another one after each commit
    const auto ask = [&](const QString &call, QStringList args, const QJsonObject &body, const char *token = "token") {
        QStringList path = call.section(u' ', 1).split(u'/');
        for (QString &part : path)
            if (part == "{}")
                part = args.takeFirst();
        const QByteArray answer = api.answer(call.section(u' ', 0, 0).toLatin1(), path, QJsonDocument(body).toJson(),
                                             {token, "http://localhost/", "127.0.0.1"});
        for (auto &[word, planted] : words)
            if (answer.contains(word)) {
                planted.isTold = true;
                if (!planted.isPublic)
                    told[call].emplace(planted.column, planted.childId);
            }
        if (const auto now = db.value<qint64>("PRAGMA data_version"); std::exchange(version, now) != now) {
            std::set<QString> after = belongings(db, tables);
            std::vector<QString> differences;
            std::ranges::set_symmetric_difference(before, after, std::back_inserter(differences));
            for (const QString &difference : differences)
                changed[call].emplace(difference.section(u' ', 0, 0), difference.section(u' ', 1, 1).toLongLong());
            before = std::move(after);
        }
    };

    for (const QString &call : api.calls())
        for (const Person &child : Children) {
            QJsonObject body = bodyWith(tables, child.id, child.id);
            QStringList args(call.count("{}"), QString::number(child.id));
            if (call.startsWith("POST UserRL/")) { // these know a child by its telephone, and want the app's proof for that
                const QString telephone = db.value<QString>("SELECT Telephone FROM User WHERE Id = ?", child.id);
                QString proof;
                const QStringList end = Phone::prove(telephone, proof).split(u'/', Qt::SkipEmptyParts);
                args = QStringList(args.size() - end.size(), telephone) + end;
                body["Telephone"] = telephone;
                for (const char *field : {"Pstr", "OldPass", "VideoUrl"})
                    body[field] = proof;
            }
            ask(call, args, body, "");
            ask(call, args, body);
            ask(call, args, bodyWith(tables, child.id, 0)); // the other ids may be refused first
            for (QString &arg : args)
                for (const QString id = arg; const int kind : Kinds) {
                    arg = QString::number(kind);
                    ask(call, args, body);
                    arg = id;
                }
        }
    EXPECT_EQ(api.senderOf("token"), Stranger.id) << "who was signed out on the way, and has asked the rest in vain";

    const auto list = [](const std::map<QString, qint64> &columns) {
        std::map<QString, QStringList> rows;
        for (const auto &[column, childId] : columns)
            rows[column.section(u'.', 0, 0) + " of " + QString::number(childId)] += column.section(u'.', 1);
        QStringList all;
        for (const auto &[row, names] : rows)
            all += row + " (" + names.join(", ") + ')';
        return text(all.join(", "));
    };
    for (const auto &[call, columns] : changed)
        ADD_FAILURE() << text(call) << " lets a stranger change " << list(columns) << ".\nIt must ask whose that is.";
    for (const auto &[call, columns] : told)
        ADD_FAILURE() << text(call) << " tells a stranger " << list(columns)
                      << ".\nIt must ask whose that is, unless everybody may know it: then add it to `Public` or `Shown`.";
    for (const auto &[word, planted] : words)
        if (planted.isPublic && !planted.isTold && changed.empty())
            ADD_FAILURE() << "No call tells " << text(planted.column) << " of " << planted.childId
                          << " any more: take it off `Public` or `Shown`.";
}
