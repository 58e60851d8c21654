#pragma once
#include <QByteArray>
#include <QString>

class QDBusConnection;

namespace QKLibrary {

/// The Wi-Fi that this device is on.
struct WifiReading {
    enum State { Joined, NotJoined, NoAdapter, NotAllowed };
    State state = NoAdapter;
    QByteArray ssid{}; ///< as it is on the air: mostly UTF-8, but older routers use other encodings
    QString bssid{};
};

/// Reads the device's Wi-Fi: the system's, or a stand-in for machines that have none.
class WIFI {
public:
    static constexpr const char *PianoAccessPoint = "OSLAPiano";
    static constexpr const char *StandInHome = "琴房之家";
    /// Where the user is meant to be. Only the stand-in goes by it.
    enum Place { AtHome, AtPiano };

    /// Set once, from the settings.
    static inline bool standIn = false;

    /// Blocks for up to some seconds: for tasks.
    static WifiReading read(Place place);
    /// Asks the NetworkManager on that bus.
    static WifiReading readFrom(const QDBusConnection &bus);
};

}
