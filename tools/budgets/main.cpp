// Runs the benchmarks that measure what the app and its server have promised to their users, and prints each promise beside the
// figure.
#include <QCoreApplication>
#include <QDir>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QProcess>

#include <cstdio>

// One promise and where its figure comes from: run() starts the program and picks out the
// benchmark, main() reads the figure and compares it.
struct Budget {
    const char *promise;
    const char *program, *benchmark, *figure; // a counter of the benchmark, or its "real_time"
    // The highest figure that still keeps the promise, in `unit`; with likeBenchmark set it is a
    // factor instead.
    double limit;
    const char *unit;
    const char *likeBenchmark = nullptr; // the limit is so many times this one's figure
};

// Rows print in this order. A row whose promise begins with spaces continues the one above it, so
// the two must stay together.
static const Budget budgets[] = {
    {"The login scene is on screen", "start", "StartToFirstScene", "real_time", 1000, "ms"},
    {"The idle home screen: processor", "start", "IdleHome", "cpu_percent", 1, "% of a core"},
    {"The idle home screen: memory", "start", "IdleHome", "resident_MB", 300, "MB"},
    {"A struck key that isn't in the next frame", "practice_staff", "KeyToFrame", "not_in_next_frame", 0, "keys"},
    {"A list of 5,000 rows opens like one of 50", "lists", "OpenList/5000", "real_time", 1.5, "ms", "OpenList/50"},
    {"99 % of frames: the catalogue's list", "library_catalogue", "ScrollThroughAll/5000", "wall_p99_ms", 16.7, "ms"},
    {"      longest", "library_catalogue", "ScrollThroughAll/5000", "wall_longest_ms", 50, "ms"},
    {"99 % of frames: the square", "works_square", "ScrollThroughAll/1242/2688", "wall_p99_ms", 16.7, "ms"},
    {"      longest", "works_square", "ScrollThroughAll/1242/2688", "wall_longest_ms", 50, "ms"},
    {"99 % of frames: a thousand friends", "social_contacts", "Scroll/8000", "wall_p99_ms", 16.7, "ms"},
    {"      longest", "social_contacts", "Scroll/8000", "wall_longest_ms", 50, "ms"},
    {"99 % of frames: a chat of 5,000 messages", "social_chat", "FlickThroughLongChat", "wall_p99_ms", 16.7, "ms"},
    {"      longest", "social_chat", "FlickThroughLongChat", "wall_longest_ms", 50, "ms"},
    {"99 % of frames: practising on the staff", "practice_staff", "FramesOfARun/1", "wall_p99_ms", 16.7, "ms"},
    {"      longest", "practice_staff", "FramesOfARun/1", "wall_longest_ms", 50, "ms"},
    {"99 % of frames: falling notes", "practice_falling", "densestSongFrames/1242/2688", "wall_p99_ms", 16.7, "ms"},
    {"      longest", "practice_falling", "densestSongFrames/1242/2688", "wall_longest_ms", 50, "ms"},
    {"99 % of frames: whack-a-mole", "practice_mole", "gameFrames/1242/2688", "wall_p99_ms", 16.7, "ms"},
    {"      longest", "practice_mole", "gameFrames/1242/2688", "wall_longest_ms", 50, "ms"},
    {"The server with 10,000 users: for an answer", "server_peer", "Pages/10", "real_time", 1, "ms"},
    {"      half of them arrive within", "server_peer", "Pages/10", "median_ms", 100, "ms"},
    {"The server with 100,000 users: for an answer", "server_peer", "Pages/100", "real_time", 2, "ms"},
    {"      half of them arrive within", "server_peer", "Pages/100", "median_ms", 200, "ms"},
};

/// The program's benchmarks that budgets name, by their names.
static QHash<QString, QJsonObject> run(const QString &program)
{
    // Several rows can name the same benchmark, as IdleHome does for processor and memory, so each
    // name is taken once. A likeBenchmark has to run too, or its row would have no limit to
    // compare with.
    QStringList names;
    for (auto &budget : budgets)
        if (budget.program == program)
            for (const char *name : {budget.benchmark, budget.likeBenchmark})
                if (name && !names.contains(QLatin1String(name)))
                    names += QLatin1String(name);
    QProcess bench;
    // Standard output is kept for the JSON, while the benchmark's errors go straight to the
    // terminal.
    bench.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    // The filter is anchored at both ends: for "lists" it is ^(OpenList/5000|OpenList/50)(/|$),
    // where OpenList/50 alone would not let OpenList/500 through, but would let through a name
    // that goes on with a slash.
    bench.start(QCoreApplication::applicationDirPath() + '/' + program + "_bench",
                {"--benchmark_format=json", "--benchmark_filter=^(" + names.join('|') + ")(/|$)"});
    // -1 waits without a time limit; the default would give up after 30 seconds.
    bench.waitForFinished(-1);
    const QByteArray said = bench.readAllStandardOutput();
    QHash<QString, QJsonObject> found;
    // Skips whatever was printed before the JSON's opening brace. Output that can't be parsed
    // gives no entries, so the hash stays empty and main() reports "not measured".
    for (const QJsonValue &one : QJsonDocument::fromJson(said.mid(said.indexOf("{\n"))).object()["benchmarks"].toArray())
        for (const QString &name : names) // its own name may go on with how it was run
            if (const QString whole = one["name"].toString(); whole == name || whole.startsWith(name + '/'))
                found.insert(name, one.toObject());
    return found;
}

int main(int argc, char **argv)
{
    const QCoreApplication application(argc, argv);
    QHash<QString, QHash<QString, QJsonObject>> results;
    int missed = 0;
    std::printf("%-44s %9s %9s\n", "", "at most", "measured");
    for (auto &budget : budgets) {
        const QString program = QLatin1String(budget.program);
        // Each program runs once, at its first row. An empty result is stored as well, so a
        // program that failed isn't started again.
        if (!results.contains(program))
            results[program] = run(program);
        const auto figure = [&](const char *benchmark) {
            // A missing benchmark or figure becomes -1, which the verdict below takes as "not
            // measured".
            return results[program][QLatin1String(benchmark)][QLatin1String(budget.figure)].toDouble(-1);
        };
        const double measured = figure(budget.benchmark);
        // If OpenList/50 takes 0.4 ms, OpenList/5000 may take 1.5 * 0.4 = 0.6 ms. Without a figure
        // for OpenList/50 the limit is -1.5, and any measured time counts as missed.
        const double limit = budget.likeBenchmark ? budget.limit * figure(budget.likeBenchmark) : budget.limit;
        // A figure equal to the limit passes, so a limit of 0 allows no struck key to be late.
        const char *verdict = measured < 0 ? "not measured" : measured > limit ? "missed" : "";
        // Any verdict that isn't empty counts, "not measured" included, and makes the exit code 1.
        missed += *verdict != 0;
        std::printf("%-44s %9.4g %9.4g %s  %s\n", budget.promise, limit, measured, budget.unit, verdict);
        // Shows the row before the next program starts, even when the output goes to a pipe.
        std::fflush(stdout);
    }
    return missed ? 1 : 0;
}
