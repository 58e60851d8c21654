#include "base/SeatPlaces.h"

#include <gtest/gtest.h>

static bool meet(base::Place a, base::Place b)
{
    return a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height;
}

static bool isWithin(base::Place place, int width, int height)
{
    return place.x >= 0 && place.y >= 0 && place.x + place.width <= width && place.y + place.height <= height;
}

TEST(SeatPlaces, NoWindowCoversAnother)
{
    for (auto [width, height] : {std::pair{1280, 720}, {1366, 768}, {1920, 1080}, {2560, 1080}, {3840, 2160}})
        for (int seats = 1; seats <= 3; ++seats)
            for (int seat = 1; seat <= seats; ++seat) {
                SCOPED_TRACE(testing::Message() << width << 'x' << height << ", seat " << seat << " of " << seats);
                const auto mine = base::seatPlaces(width, height, seat, seats);
                for (auto place : {mine.upright, mine.lying, mine.piano})
                    EXPECT_TRUE(isWithin(place, width, height));
                for (int other = 1; other <= seats; ++other) {
                    const auto others = base::seatPlaces(width, height, other, seats);
                    EXPECT_FALSE(meet(mine.upright, others.piano));
                    EXPECT_FALSE(meet(mine.lying, others.piano));
                    EXPECT_TRUE(other == seat || !meet(mine.upright, others.upright));
                    EXPECT_TRUE(other == seat || !meet(mine.piano, others.piano));
                }
            }
}
