import QtQuick
import Engine

// For what shows a failure with a button to try again: when the network comes back, that happens by itself.
// `RetryOnline { failed: script.load.state === "failed"; onRetry: script.load.reload() }`
Item {
    id: root
    property bool failed
    signal retry()

    Connections {
        target: Device
        enabled: root.failed
        function onReachChanged() {
            if (Device.reach !== Device.None)
                root.retry()
        }
    }
}
