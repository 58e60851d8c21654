#include "live/sharing/KeysDown.h"
#include "live/sharing/TimelineRule.h"

#include <gtest/gtest.h>

TEST(TimelineRule, Cases)
{
    const std::pair<std::vector<std::string_view>, std::string> cases[] = {
        {{"250"}, "start 250 "},
        {{"300", "301", "1300"}, "start 300 check 1 check 1000 "},
        {{"4000", "9000"}, "start 3700 check 8700 "},                                  // the first and others were lost
        {{"9000", "2", "1002"}, "start 8700 start 2 check 702 "},                      // the source's piano has come back
        {{"16777000", "16777400", "16778400"}, "start 16776700 start 184 check 884 "}, // 24 bits have begun anew
        {{"", "x", "-1", "12 ", "1e3", "4294967296", "4294967295"}, "start 16776915 "},
    };
    for (const auto &[messages, expected] : cases) {
        TimelineRule rule;
        std::string steps;
        for (auto message : messages)
            if (const auto step = rule.take(message))
                steps += (step->kind == TimelineRule::Step::Start ? "start " : "check ") + std::to_string(step->timelineMs) + " ";
        EXPECT_EQ(steps, expected);
    }
}

TEST(KeysDown, ReleasesAreDueWithTheLastKeyAlsoWhenThePianosClockHasBegunAnew)
{
    KeysDown keys;
    for (const uint32_t timeMs : {9'000'000u, (1u << 24) - 10, 20u, 10u})
        keys.note({{1, timeMs, 40, 200}});
    EXPECT_EQ(keys.signOfLife().at(0).Time, 20u);
    EXPECT_EQ(keys.letGo().at(0).Time, 20u);
}
