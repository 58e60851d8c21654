// The frames of whack-a-mole in software drawing.
#include "practice/mole/tests/MoleRoad.h"
#include "testing/FrameTimes.h"

static bool chooseLongestSong(School &school)
{
    school.connectPiano();
    return school.tap("游戏") && enterMoleMenu(school) && school.tap("新游戏") && school.tap("彩虹桥");
}

// A whole game from its countdown to its end panel. Each mole is first missed with three keys at once, then hit.
static void gameFrames(benchmark::State &state)
{
    School school({.screen = {int(state.range(0)), int(state.range(1))}});
    MoleGame *game = chooseLongestSong(school) && school.tap("开始") ? awaitMoleGame(school) : nullptr;
    if (!game)
        return state.SkipWithError("the game did not start");
    FrameTimes times;
    for (auto _ : state)
        for (bool missed = false; !game->isEnded(); times.frame(school)) {
            const int hole = game->moleHole();
            if (hole < 0 || game->moleSeconds() < (missed ? 2 : 1))
                continue;
            for (const int beside : missed ? std::vector{0} : std::vector{1, 3, 8})
                strike(school, keyOfHole((hole + beside) % Mouse::NoHole));
            missed = !missed;
        }
    times.report(state);
}
BENCHMARK(gameFrames)->Args({1242, 2688})->Args({1600, 2560})->Iterations(1)->Unit(benchmark::kSecond);

// Into the game and back to the song choice, each of which paints a whole screen anew.
static void switchFrames(benchmark::State &state)
{
    School school;
    if (!chooseLongestSong(school))
        return state.SkipWithError("there is no song choice");
    FrameTimes times;
    for (auto _ : state) {
        school.script<WAMStartUI>()->Star();
        while (Scenes::get().find("WAM")->isVisible())
            times.frame(school);
        school.script<MoleGame>()->Exit();
        for (int i = 0; i < 30; ++i)
            times.frame(school);
    }
    times.report(state);
}
BENCHMARK(switchFrames)->Iterations(3)->Unit(benchmark::kSecond);
