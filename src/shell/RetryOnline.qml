import QtQuick
import Engine
import Shell

// Loads again what has failed when the network comes back, also behind another page: `RetryOnline { load: script.ranking }`
Connections {
    property LoadState load
    target: Device
    enabled: load !== null && load.state === "failed"
    function onReachChanged() {
        if (Device.reach !== Device.None)
            load.reload()
    }
}
