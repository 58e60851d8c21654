// qinfang-score: shows what the app makes of a score.
#include "practice/score/KeyList.h"
#include "practice/score/ScoreReader.h"

#include <cinttypes>
#include <cstdio>

namespace {

constexpr char Usage[] = "usage: qinfang-score FILE --keys   what auto-play hands the piano: TIME_MS KEY FORCE LENGTH_MS\n";

int fail(const char *file, const std::string &message)
{
    std::fprintf(stderr, "qinfang-score: %s: %s\n", file, message.c_str());
    return 1;
}

std::vector<score::TimedKey> keysOf(const score::Score &score)
{
    return keyList(score, {.bpm = score.bpm.value_or(score::DefaultBpm)}, {});
}

int printKeys(const std::vector<score::TimedKey> &keys)
{
    for (const score::TimedKey &key : keys)
        std::printf("%" PRId64 " %d %d %d\n", key.timeMs, key.key, key.force, key.lengthMs);
    return std::fflush(stdout) == 0 ? 0 : fail("stdout", "无法写入");
}

}

int main(int argc, char **argv)
{
    if (argc != 3 || std::string_view(argv[2]) != "--keys") {
        std::fputs(Usage, stderr);
        return 2;
    }
    const char *file = argv[1];
    const score::ReadResult read = score::readScoreFile(file);
    if (!read)
        return fail(file, read.error);
    const std::vector<score::TimedKey> keys = keysOf(read.score);
    if (!fitsThePiano(keys))
        return fail(file, "曲谱太长，钢琴无法播放");
    return printKeys(keys);
}
