// qinfang-score: shows what the app makes of a score.
#include "practice/notation/Painter.h"
#include "practice/score/KeyList.h"
#include "practice/score/ScoreReader.h"

#include <QFile>
#include <QGuiApplication>
#include <QSaveFile>
#include <cinttypes>
#include <cstdio>

namespace {

constexpr char Usage[] = "usage: qinfang-score FILE --keys      what auto-play hands the piano: TIME_MS KEY FORCE LENGTH_MS\n"
                         "       qinfang-score FILE --png OUT   all rows of the staff in one picture\n";

// Returns the exit code 1, so that callers can report and leave in one statement.
int fail(const char *file, const std::string &message)
{
    std::fprintf(stderr, "qinfang-score: %s: %s\n", file, message.c_str());
    return 1;
}

// Plays at the score's own tempo, or at DefaultBpm if it names none.
std::vector<score::TimedKey> keysOf(const score::Score &score)
{
    return keyList(score, {.bpm = score.bpm.value_or(score::DefaultBpm)}, {});
}

int printKeys(const std::vector<score::TimedKey> &keys)
{
    for (const score::TimedKey &key : keys)
        std::printf("%" PRId64 " %d %d %d\n", key.timeMs, key.key, key.force, key.lengthMs);
    // printf only fills a buffer, so a full disk may not show until the flush.
    return std::fflush(stdout) == 0 ? 0 : fail("stdout", "无法写入");
}

int savePicture(score::Score score, const char *path, char *program)
{
    // Both variables must be set before the application is constructed, because Qt reads the
    // platform there.
    qputenv("QT_QPA_PLATFORM", "offscreen");              // fonts need an application, but no display
    qputenv("QT_LOGGING_RULES", "default.warning=false"); // such as that of a missing runtime folder
    // QGuiApplication keeps references to the count and the argument list, so both are locals that
    // outlive it.
    int count = 1;
    const QGuiApplication application(count, &program);
    const notation::Layout layout(std::make_shared<score::Score>(std::move(score)), notation::PageWidth);
    QSaveFile file(QFile::decodeName(path));
    // Lets the file be written in place where no temporary file can be created beside it.
    file.setDirectWriteFallback(true);
    // The steps run in order and stop at the first failure, so commit() never puts an incompletely
    // encoded picture in place of a finished one.
    const bool isSaved = file.open(QIODevice::WriteOnly) && pictureOf(layout).save(&file, "PNG", 80) && file.commit();
    return isSaved ? 0 : fail(path, "无法写入");
}

}

int main(int argc, char **argv)
{
    const bool wantsPicture = argc == 4 && std::string_view(argv[2]) == "--png";
    // argc is checked first, so argv[2] is read only if it was given. Wrong usage returns 2, a
    // failed run 1.
    if (!wantsPicture && (argc != 3 || std::string_view(argv[2]) != "--keys")) {
        std::fputs(Usage, stderr);
        return 2;
    }
    const char *file = argv[1];
    score::ReadResult read = score::readScoreFile(file);
    if (!read)
        return fail(file, read.error);
    // The keys are worked out before savePicture() takes the score away by move.
    const std::vector<score::TimedKey> keys = keysOf(read.score);
    // This holds for --png too: a score that doesn't fit gets no picture either.
    if (!fitsThePiano(keys))
        return fail(file, "曲谱太长，钢琴无法播放");
    return wantsPicture ? savePicture(std::move(read.score), argv[3], argv[0]) : printKeys(keys);
}
