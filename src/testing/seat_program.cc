// The program behind a Seat: takes one call a line, as a JSON array, and answers with one.
#include "messaging/IMSDK.h"
#include "testing/ChatState.h"
#include "testing/KeyLog.h"
#include "testing/LiveState.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <gtest/gtest.h>

#include <climits>
#include <iostream>
#include <poll.h>

// A test, so that warnings fail it like any other.
TEST(Seat, Serves)
{
    School school({.telephone = qEnvironmentVariable("QF_SEAT_TELEPHONE"), .settings = qEnvironmentVariable("QF_SEAT_SETTINGS")});
    school.waitFor([] { return IMSDK::get().GetLoginStatus() != IMSDK::Status::Connecting; }, 0);
    std::optional<KeyLog> keys;
    bool clockHeld = false;

    auto answer = [&](const QJsonArray &call) -> QJsonValue {
        const QString name = call[0].toString(), words = call[1].toString();
        if (name == "tap")
            return school.tap(words, call[2].toBool());
        if (name == "type")
            return school.type(words, call[2].toString());
        if (name == "sees")
            return school.sees(words);
        if (name == "waitFor")
            return school.waitInRealTime([&] { return school.sees(words); });
        if (name == "texts")
            return QJsonArray::fromStringList(school.texts());
        if (name == "played" || name == "playedAtMs" || name == "keysDown") {
            const QList<int> found = !keys                  ? QList<int>()
                                     : name == "played"     ? keys->struck()
                                     : name == "playedAtMs" ? keys->timesMs()
                                                            : keys->down();
            return QJsonArray::fromVariantList({found.begin(), found.end()});
        }
        if (name == "liveState")
            return liveState(school);
        if (name == "chatLines")
            return QJsonArray::fromStringList(chatLines(school));
        if (name == "badges") {
            const QList<int> counts = badges(school);
            return QJsonArray::fromVariantList({counts.begin(), counts.end()});
        }
        if (name == "saveScreen") {
            school.settle();
            return school.window().shot(words);
        }
        if (name == "back")
            school.back();
        else if (name == "shot")
            school.shot(words);
        else if (name == "holdClock")
            clockHeld = call[1].toBool();
        else if (name == "expectLog")
            expectLog(words);
        else if (name == "press")
            school.piano().press(uint8_t(call[1].toInt()), uint16_t(call[2].toInt()));
        else if (name == "connectPiano")
            keys.emplace(school.connectPiano());
        return true;
    };

    auto called = [] {
        pollfd input{.fd = 0, .events = POLLIN, .revents = 0};
        return poll(&input, 1, 0) > 0;
    };
    auto awaitCall = [&] { return clockHeld ? school.waitFor(called, 0, INT_MAX) : school.waitInRealTime(called, INT_MAX); };
    for (std::string line; awaitCall() && std::getline(std::cin, line);) {
        const QJsonArray result{answer(QJsonDocument::fromJson(QByteArray::fromStdString(line)).array())};
        std::cout << QJsonDocument(result).toJson(QJsonDocument::Compact).toStdString() << std::endl;
    }
}
