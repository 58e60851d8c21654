#pragma once
#include "engine/Pages.h"
#include "testing/TestWork.h"
#include "webapi/SerializeDataManager.h"
#include "works/square/CreatRank.h"
#include "works/square/SqureData.h"

/// A school whose square starts empty.
struct SquareSchool : School {
    using Trouble = server::WebServer::Trouble;
    using HttpApi = QK::WebAPI::Client::HttpApi;
    using LiveRoom = QK::WebAPI::Client::LiveRoom;

    explicit SquareSchool(QSize screen = {1242, 2688})
        : School({.screen = screen, .server = [](auto &options) { options.sampleWorks = false; }})
    {
        settle();
    }

    SqureData &square() { return *script<SqureData>(); }
    QQuickItem *feed() { return find("squareFeed"); }

    /// Publishes "NAME 1" to "NAME count"; the square lists the last one first.
    void publish(const QString &name, int count, const QString &tags = "improvisation", const QString &poster = {})
    {
        for (int number = 1; number <= count; ++number)
            TestWork{.title = name + " " + QString::number(number), .tags = tags, .poster = poster, .videoSeconds = 0}.publish(
                *this);
    }
    /// Uploads a cover of one colour and gives its address.
    QString poster(QColor colour, QSize size = {160, 90})
    {
        QImage image(size, QImage::Format_RGB32);
        image.fill(colour);
        image.save(path("poster.png"));
        return HttpApi::Upload(path("poster.png"), QK::WebAPI::Client::FileTypeEnum::image).value().Data.value().Path;
    }
    /// Puts rooms, given by title and owner, into the cache of their tab.
    static void cacheRooms(const QList<std::pair<QString, qint64>> &titlesAndOwners)
    {
        QList<LiveRoom> rooms;
        for (const auto &[title, owner] : titlesAndOwners) {
            LiveRoom &room = rooms.emplace_back();
            room.Id = rooms.size();
            room.Title = title;
            room.UserId = owner;
        }
        SerializeDataManager::SaveData(SqureData::Paths(), "LiveRoom", rooms);
    }
    static void signIn(const QString &telephone)
    {
        SeverLoad::setUser(HttpApi::Login({.Password = "piano123", .Telephone = telephone}).value().PAUser.value());
    }

    bool openTab(const QString &label)
    {
        const bool found = tap(label);
        settle();
        return found;
    }
    /// Drags up from low on the screen, or down from high, by so much of its height.
    void swipe(double share)
    {
        const QSizeF size = window().size();
        const QPointF from(size.width() * 0.4, size.height() * (share < 0 ? 0.8 : 0.35));
        drag(from, from + QPointF(0, size.height() * share));
    }
    void pullDown() { swipe(0.3); }
    /// Pulls up at the end of the view, and returns when the list has its answer.
    void pullUp(QQuickItem *view)
    {
        QMetaObject::invokeMethod(view, "positionViewAtEnd");
        frame();
        swipe(-0.3);
        auto *source = view->property("source").value<ListSource *>();
        waitFor([source] { return !source->isLoadingMore(); });
    }

    /// Of the rows that the tab holds.
    QStringList titles()
    {
        QStringList all;
        for (const SquareItems &row : square().works()->backing())
            all += row.title();
        return all;
    }
};
