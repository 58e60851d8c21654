// The processor load of one app in a class, with its window drawn in software.
#include "live/tests/ClassSteps.h"
#include "testing/LiveState.h"
#include "testing/Seat.h"

#include <benchmark/benchmark.h>

// Of one core, over ten seconds.
static double loadPercent(School &school)
{
    const std::clock_t before = std::clock();
    school.waitInRealTime([] { return false; }, 10000);
    return 10.0 * (std::clock() - before) / CLOCKS_PER_SEC;
}

static void appInClass(benchmark::State &state, bool teaches)
{
    School school({.telephone = teaches ? "13800000001" : "13800000003", .messaging = true});
    Seat other(school, teaches ? "13800000003" : "13800000001");
    state.counters["at_home_percent"] = loadPercent(school);
    const auto hold = [&](auto &teacher, auto &pupil) {
        return steps::openClass(teacher) && teacher.waitFor("麦克风") && steps::joinClass(pupil);
    };
    if (!(teaches ? hold(school, other) : hold(other, school))
        || !school.waitInRealTime([&] { return (teaches ? other.liveState() : liveState(school)).endsWith("pictures 1"); }))
        return state.SkipWithError("the class did not start");
    for (auto _ : state)
        state.counters["in_class_percent"] = loadPercent(school);
}
BENCHMARK_CAPTURE(appInClass, teacher, true)->Iterations(1);
BENCHMARK_CAPTURE(appInClass, viewer, false)->Iterations(1);
