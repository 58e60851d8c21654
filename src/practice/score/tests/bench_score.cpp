#include "Writing.h"
#include "practice/score/KeyList.h"
#include "practice/score/ScoreReader.h"

#include <benchmark/benchmark.h>

namespace {

using namespace writing;

/// Twenty notes a measure, with the elements that notation programs write for each.
string longScore(int notes)
{
    const string sixteenth = "<voice>1</voice><type>16th</type><stem>up</stem><staff>1</staff><beam number='1'>continue</beam>"
                             "<beam number='2'>continue</beam>";
    const string bass = note("C3", 4, "<voice>5</voice><type>quarter</type><stem>down</stem>" + Lower);
    const string measure = dynamic("p") + wedge("crescendo") + repeated(note("C5", 1, sixteenth) + note("F#5", 1, sixteenth), 8)
                           + wedge("stop") + backup(16) + pedal("start") + repeated(bass, 4) + pedal("stop");
    return scoreOf(attributes(4) + repeated(measure + Bar, notes / 20));
}

void readScore(benchmark::State &state)
{
    const string text = longScore(state.range());
    for (auto _ : state)
        benchmark::DoNotOptimize(score::readScore(text));
}
BENCHMARK(readScore)->Arg(5'000)->Arg(100'000)->Unit(benchmark::kMillisecond);

void keyList(benchmark::State &state)
{
    const score::Score score = score::readScore(longScore(5'000)).score;
    for (auto _ : state)
        benchmark::DoNotOptimize(score::keyList(score, {}, {}));
}
BENCHMARK(keyList)->Unit(benchmark::kMillisecond);

}

BENCHMARK_MAIN();
