#include "device/forces/ForceTest.h"

#include <gtest/gtest.h>

struct ForceRules : testing::Test {
    using Strikes = std::vector<std::pair<int, int>>;
    KeyForces forces;
    Strikes strikes;
    ForceTest test{forces, [this](int key, int force) { strikes.emplace_back(key, force); }};

    ForceRules() { forces.read(std::vector<uint8_t>(88, 9)); }
    Strikes after(int steps, double seconds = 0.6)
    {
        while (steps--)
            test.advance(seconds);
        return std::exchange(strikes, {});
    }
};

TEST(KeyForces, HasNothingToSaveWithoutAByteForEachKey)
{
    KeyForces forces;
    forces.set(1, 30);
    for (size_t size : {0u, 87u, 89u})
        EXPECT_FALSE(forces.read(std::vector<uint8_t>(size, 9)));
    EXPECT_FALSE(forces.toSave());
}

TEST_F(ForceRules, OneKeyIsStruckInCyclesUpTo450)
{
    test.testKey(40);
    test.isZDAdd = -1;
    EXPECT_EQ(after(1, 0.59), Strikes{});
    EXPECT_EQ(after(9), (Strikes{{40, 10}, {40, 0}, {40, 5}, {40, 0}, {40, 1}, {40, 0}}));
    test.addPower(1000);
    EXPECT_EQ(test.shownPower(), 499);
    test.addPower(-54);
    test.isZDAdd = 1;
    EXPECT_EQ(after(9), (Strikes{{40, 445}, {40, 0}, {40, 0}}));
    EXPECT_EQ(test.NowKey(), 0);
    EXPECT_EQ(forces.power(40), 10);
}

TEST_F(ForceRules, AcceptingMovesDownAndEndsAfterKey1)
{
    test.testKey(2);
    test.addPower(10);
    test.accept();
    EXPECT_EQ(after(1), (Strikes{{2, 0}, {1, 10}}));
    test.accept();
    EXPECT_EQ(after(3), (Strikes{{1, 0}}));
    const auto bytes = forces.toSave().value();
    EXPECT_EQ(std::vector(bytes.begin(), bytes.begin() + 3), (std::vector<uint8_t>{10, 20, 9}));
}

TEST_F(ForceRules, ALateAcceptanceTakesTheForceThatWasHeard)
{
    for (int direction : {1, -1}) {
        test.isZDAdd = direction;
        test.testKey(40);
        EXPECT_EQ(after(3), (Strikes{{40, 10}, {40, 0}}));
        test.accept();
        EXPECT_EQ(forces.power(40), 10);
        test.stop();
        strikes.clear();
    }
}

TEST_F(ForceRules, TheRunTakesItsIntervalForEachKeyAndLeavesNoneDown)
{
    test.times = 1000;
    test.runAllKeys();
    EXPECT_EQ(after(6, 0.25), (Strikes{{88, 10}, {88, 0}, {87, 10}}));
    test.stop();
    EXPECT_EQ(after(6), (Strikes{{87, 0}}));

    test.pw = 120;
    test.runAllKeys();
    const Strikes all = after(200);
    ASSERT_EQ(all.size(), 176u);
    EXPECT_EQ(Strikes(all.end() - 2, all.end()), (Strikes{{1, 120}, {1, 0}}));
    EXPECT_FALSE(test.isAllKeyPlayIng());
}
