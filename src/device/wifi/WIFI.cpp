#include "device/wifi/WIFI.h"

#include <QDBusArgument>
#include <QDBusConnection>
#include <QDBusReply>

namespace QKLibrary {

namespace {
class NetworkManager {
public:
    static constexpr uint WifiDevice = 2;
    explicit NetworkManager(const QDBusConnection &bus) : m_bus(bus) {}

    /// `kind` is the end of the interface's name. An empty value when there is no answer.
    template <class T> T get(const QString &path, const char *kind, const QString &property)
    {
        constexpr int PatienceMs = 2000;
        const QString service = "org.freedesktop.NetworkManager";
        auto call = QDBusMessage::createMethodCall(service, path, "org.freedesktop.DBus.Properties", "Get");
        call.setAutoStartService(false);
        call << QString(service + kind) << property;
        const QDBusReply<QVariant> reply = m_bus.call(call, QDBus::Block, PatienceMs);
        m_refused |= reply.error().type() == QDBusError::AccessDenied;
        return reply.isValid() ? qdbus_cast<T>(reply.value()) : T();
    }
    bool hasRefused() const { return m_refused; }

private:
    QDBusConnection m_bus;
    bool m_refused = false;
};
}

WifiReading WIFI::read(Place place)
{
    if (!standIn)
        return readFrom(QDBusConnection::systemBus());
    if (place == AtPiano)
        return {WifiReading::Joined, PianoAccessPoint, "02:51:46:00:00:02"};
    return {WifiReading::Joined, StandInHome, "02:51:46:00:00:01"};
}

WifiReading WIFI::readFrom(const QDBusConnection &bus)
{
    NetworkManager manager(bus);
    auto state = WifiReading::NoAdapter;
    for (const auto &device : manager.get<QList<QDBusObjectPath>>("/org/freedesktop/NetworkManager", "", "Devices")) {
        if (manager.get<uint>(device.path(), ".Device", "DeviceType") != NetworkManager::WifiDevice)
            continue;
        state = WifiReading::NotJoined;
        const QString point = manager.get<QDBusObjectPath>(device.path(), ".Device.Wireless", "ActiveAccessPoint").path();
        if (point.isEmpty() || point == "/")
            continue;
        if (const auto ssid = manager.get<QByteArray>(point, ".AccessPoint", "Ssid"); !ssid.isEmpty())
            return {WifiReading::Joined, ssid, manager.get<QString>(point, ".AccessPoint", "HwAddress")};
    }
    return {manager.hasRefused() ? WifiReading::NotAllowed : state};
}

}
