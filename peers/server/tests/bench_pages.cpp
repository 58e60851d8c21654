// How a server answers fifty users who turn pages at once, with a thousand users in all, ten and a hundred times as many. It
// measures the program beside this one, and those that are named on the command line, such as an older build:
//     build/bin/server_peer_bench OTHER/qinfang-server --benchmark_counters_tabular=true
#include "peers/server/Api.h"

#include <QProcess>
#include <QTemporaryDir>
#include <benchmark/benchmark.h>
#include <httplib.h>

#include <thread>

using namespace server;
using Clock = std::chrono::steady_clock;

namespace {

constexpr int Clients = 50;
constexpr auto WarmUp = std::chrono::seconds(2), Measured = std::chrono::seconds(10);

std::string tokenOf(int client) { return "token" + std::to_string(client); }

class Program {
public:
    Program(const QString &program, const QString &data)
    {
        m_process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        m_process.start(program, {"--port", "0", "--data", data});
        while (m_process.waitForReadyRead(-1) || m_process.state() == QProcess::Running)
            while (m_process.canReadLine())
                if (const QByteArray line = m_process.readLine(); line.startsWith("ready ")) {
                    port = line.mid(6).trimmed().toInt();
                    return;
                }
        throw std::runtime_error("can't start " + program.toStdString());
    }
    ~Program()
    {
        m_process.terminate();
        m_process.waitForFinished(-1);
    }
    int port = 0;

private:
    QProcess m_process;
};

/// Some songs and works are much more popular than others.
void fill(const std::filesystem::path &data, int size)
{
    Database db(data / "server.db");
    Database::Transaction transaction(db);
    const int users = 1000 * size, works = 500 * size, others = 10000 * size;
    const auto add = [&](int rows, const QByteArray &table, const QByteArray &columns, const QByteArray &values) {
        db.run("WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < " + QByteArray::number(rows)
               + ") INSERT INTO " + table + " (" + columns + ") SELECT " + values + " FROM n");
    };
    const auto upTo = [](const QByteArray &most) { return "(1 + abs(random()) % " + most + ")"; };
    const auto popular = [&](int most) { return upTo(upTo(QByteArray::number(most))); };
    const QByteArray base = QByteArray::number(FirstOwnUserId), someone = base + " + " + upTo(QByteArray::number(users)),
                     song = popular(db.value<int>("SELECT MAX(Id) FROM Music")), work = popular(works),
                     date = "strftime('%Y-%m-%dT%H:%M:%S', 'now', '-' || " + upTo("300000") + " || ' minutes')";
    add(users, "User", "Id, Telephone, NickName, Enable", base + " + i, 13900000000 + i, '琴童' || i, 1");
    add(works, "CreativeCenter", "UserId, HeadLine, Tags, Published, PublishTime, PlayData_B",
        someone + ", '练习曲' || i, CASE i % 3 WHEN 0 THEN 'teaching' ELSE 'pop-hits' END, 1, " + date + ", randomblob(4000)");
    add(others, "PlayInfo", "UserId, MusicId, GameTypeId, Duration, Grades, CreateTime, PlayData",
        someone + ", " + song + ", 1 + i % 2, " + upTo("200") + ", " + upTo("100") + ", " + date + ", hex(zeroblob(500))");
    add(others / 3, "Collection", "UserId, FavoritesEnumId, CollectionEnumId, ContentId", someone + ", 4, 0, " + someone);
    for (const QByteArray &content : {"20, " + song, "24, " + work}) {
        add(others / 3, "Collection", "UserId, FavoritesEnumId, CollectionEnumId, ContentId",
            someone + ", 1 + i % 2, " + content);
        add(others / 2, "Comment", "UserId, CreateTime, Content, CollectionEnumId, ContentId",
            someone + ", " + date + ", '这首曲子真好听，我也想学。', " + content);
    }
    for (int i = 1; i <= Clients; ++i)
        db.run("INSERT INTO Token (Hash, UserId) VALUES (?, ?)", hashToken(QString::fromStdString(tokenOf(i))),
               FirstOwnUserId + i);
    transaction.commit();
}

/// What the app asks for on its first pages, on a song's and on a work's.
std::vector<double> turnPages(int port, int client, const std::atomic<bool> &isMeasured, const std::atomic<bool> &isOver)
{
    httplib::Client http("127.0.0.1", port);
    http.set_keep_alive(true);
    http.set_tcp_nodelay(true);
    http.set_read_timeout(600);
    const httplib::Headers headers{{"Authorization", tokenOf(client)}};
    std::vector<double> times;
    unsigned random = unsigned(client);
    const auto any = [&](int most) {
        return std::to_string(1 + (random = random * 1103515245 + 12345) / 65536 % unsigned(most));
    };
    while (!isOver) {
        const std::string song = any(40), work = any(400), user = std::to_string(FirstOwnUserId + std::stoi(any(900)));
        const std::string firstPage = R"({"page":1,"limit":20,"SearchParams":""})";
        const std::pair<std::string, std::string> requests[] = {
            {"UserInfo", {}},
            {"Music/List/999", firstPage},
            {"CreativeCenter/List/999", firstPage},
            {"CreativeCenter/List/2", R"({"page":1,"limit":20,"SearchParams":"teaching"})"},
            {"Collection/My/4/0/0", {}},
            {"LiveRoom/List", {}},
            {"Music/Info/" + song, {}},
            {"Music/PlayRank/" + song, {}},
            {"Comment/20/" + song, {}},
            {"Play/List/1", R"({"page":1,"limit":10000,"SearchParams":""})"},
            {"CreativeCenter/Info/" + work, {}}, // counts as a play
            {"Comment/24/" + work, {}},
            {"UserInfo/Info/" + user, {}},
            {"Collection/Counts/" + user, {}}};
        for (const auto &[path, body] : requests) {
            const auto began = Clock::now();
            const auto answer =
                body.empty() ? http.Get("/api/" + path, headers) : http.Post("/api/" + path, headers, body, "application/json");
            if (!answer || answer->body.find("\"Code\":0") == std::string::npos)
                throw std::runtime_error(path + " failed: " + (answer ? answer->body : to_string(answer.error())));
            if (isOver)
                break;
            if (isMeasured)
                times.push_back(std::chrono::duration<double, std::milli>(Clock::now() - began).count());
        }
    }
    return times;
}

void pages(benchmark::State &state, const QString &program)
{
    const QTemporaryDir folder;
    const QString data = folder.filePath("data");
    Program(program, data); // makes the tables
    fill(data.toStdString(), int(state.range()));
    const Program server(program, data);
    for (auto _ : state) {
        std::atomic<bool> isMeasured = false, isOver = false;
        std::mutex lock;
        std::vector<double> times;
        std::vector<std::jthread> clients;
        for (int i = 1; i <= Clients; ++i)
            clients.emplace_back([&, i] {
                const auto own = turnPages(server.port, i, isMeasured, isOver);
                const std::lock_guard guard(lock);
                times.insert(times.end(), own.begin(), own.end());
            });
        std::this_thread::sleep_for(WarmUp);
        isMeasured = true;
        std::this_thread::sleep_for(Measured);
        isOver = true;
        clients.clear();
        std::ranges::sort(times);
        const double seconds = std::chrono::duration<double>(Measured).count();
        state.SetIterationTime(seconds / double(times.size()));
        state.counters["a_second"] = double(times.size()) / seconds;
        state.counters["median_ms"] = times[times.size() / 2];
        state.counters["p99_ms"] = times[times.size() * 99 / 100];
    }
}

}

int main(int argc, char **argv)
{
    benchmark::Initialize(&argc, argv);
    QStringList programs{QFileInfo(QFile::symLinkTarget("/proc/self/exe")).path() + "/qinfang-server"};
    for (int i = 1; i < argc; ++i)
        programs.prepend(QString::fromLocal8Bit(argv[i]));
    for (const QString &program : programs)
        benchmark::RegisterBenchmark(program == programs.last() ? "Pages" : qPrintable("Pages of " + program),
                                     [=](benchmark::State &state) { pages(state, program); })
            ->Arg(1)
            ->Arg(10)
            ->Arg(100)
            ->Iterations(1)
            ->UseManualTime()
            ->Unit(benchmark::kMillisecond);
    benchmark::RunSpecifiedBenchmarks();
    return 0;
}
