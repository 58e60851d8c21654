#include "webapi/Records.h"

#include <gtest/gtest.h>

using namespace QK::WebAPI::Client;

TEST(Json, TimesKeepTheirZone)
{
    const std::pair<const char *, const char *> times[] = {
        {"2024-12-31T08:05:09+08:00", "2024-12-31T08:05:09+08:00"},
        {"2024-12-31T08:05:09.1234567-03:30", "2024-12-31T08:05:09.123-03:30"},
        {"2024-12-31T08:05:09Z", "2024-12-31T08:05:09Z"},
        {"2024-12-31T08:05:09", "2024-12-31T08:05:09"},
        {"9999-12-31T23:59:59.9999999", "9999-12-31T23:59:59.999"}, // "never"
        {"0001-01-01T00:00:00", "0001-01-01T00:00:00"},
    };
    for (auto [text, same] : times) {
        auto time = fromJsonText<QDateTime>('"' + QByteArray(text) + '"');
        ASSERT_TRUE(time) << text;
        EXPECT_EQ(toJson(*time).toString(), same);
    }
}

TEST(Json, ABirthdayAtAnHourThatTheClocksSkippedSpoilsNoReply)
{
    const QByteArray zone = qgetenv("TZ");
    qputenv("TZ", "Asia/Shanghai");
    const auto user = fromJsonText<User>(R"({"Birthday":"1940-06-01T00:00:00"})");
    zone.isNull() ? qunsetenv("TZ") : qputenv("TZ", zone);
    ASSERT_TRUE(user);
    EXPECT_EQ(user->Birthday.date(), QDate(1940, 6, 1));
}

TEST(Json, AKeyFillsOneField)
{
    auto file = fromJsonText<UploadFile>(R"({"Id":5000000000,"size":3})");
    ASSERT_TRUE(file); // ID is too small for that Id
    EXPECT_EQ(file->Id, 5000000000);
    EXPECT_EQ(file->ID, 0);
    EXPECT_EQ(file->Size, 3);
    EXPECT_EQ(fromJsonText<UploadFile>(R"({"id":5000000000})").value().Id, 5000000000);
}
