#include "account/DesktopKey.h"
#include "testing/School.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusServer>
#include <QDBusVirtualObject>
#include <gtest/gtest.h>

namespace {
/// A session bus and its screen saver in one.
struct FakeDesktop : QDBusVirtualObject {
    int keptOn = 0;

    QString introspect(const QString &) const override { return {}; }
    bool handleMessage(const QDBusMessage &call, const QDBusConnection &bus) override
    {
        if (call.member() == "Hello")
            return bus.send(call.createReply(":1.1"));
        keptOn += call.member() == "Inhibit" ? 1 : call.member() == "UnInhibit" && call.arguments() == QVariantList{7u} ? -1 : 0;
        return bus.send(call.createReply(7u));
    }
};
}

TEST(Screen, StaysOnWhileTheAppIsInSight)
{
    if (hasSessionBus())
        GTEST_SKIP() << "GLib may have connected to this desktop already";
    QDBusServer server("unix:abstract=qinfang-screen-" + QString::number(QCoreApplication::applicationPid()));
    FakeDesktop desktop;
    QObject::connect(&server, &QDBusServer::newConnection, &desktop, [&](const QDBusConnection &peer) {
        QDBusConnection(peer).registerVirtualObject("/", &desktop, QDBusConnection::SubPath);
    });
    School school;
    const auto hideFor = [&](double seconds) {
        school.window().hide();
        school.run(seconds);
    };
    qputenv("DBUS_SESSION_BUS_ADDRESS", server.address().toUtf8());
    hideFor(70); // the desktop is asked anew when the window is back
    school.window().show();
    EXPECT_TRUE(school.waitFor([&] { return desktop.keptOn == 1; }));
    hideFor(30);
    EXPECT_EQ(desktop.keptOn, 1); // a busy Wayland desktop hides a window for moments
    EXPECT_TRUE(school.waitFor([&] { return desktop.keptOn == 0; }));
    qunsetenv("DBUS_SESSION_BUS_ADDRESS");
}
