#include "practice/falling/gameManger.h"

#include "practice/score/Score.h"

std::vector<Diamond> gameManger::ProdctAllNotes(const score::Score &score)
{
    std::vector<Diamond> diamonds;
    for (const auto &entry : score.noteArray)
        for (const int index : entry.notes) {
            const auto &note = score.notes[index];
            diamonds.push_back({.key = note.ketCode,
                                .time = entry.time,
                                .length = note.timeLength,
                                .material = std::clamp(int(note.type), 0, Diamond::Materials - 1)});
        }
    return diamonds;
}

double gameManger::measureQuarters(const score::Score &score)
{
    // Beyond these bounds the diamonds would race or crawl.
    return score.measures.empty() ? 4 : std::clamp(score.measures.front().nominalDuration() / score::QuarterUnits, 2.0, 6.0);
}
