#include "account/DesktopKey.h"
#include "engine/Device.h"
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
    const auto isKeptOn = [&](bool on) { return school.waitFor([&] { return desktop.keptOn == int(on); }); };
    school.window().hide();
    ASSERT_TRUE(school.waitFor([] { return !Device::get().inSight(); }));
    school.run(2);
    qputenv("DBUS_SESSION_BUS_ADDRESS", server.address().toUtf8()); // asked from now on
    school.window().show();
    EXPECT_TRUE(isKeptOn(true));
    school.window().hide();
    EXPECT_TRUE(isKeptOn(false));
    qunsetenv("DBUS_SESSION_BUS_ADDRESS");
}
