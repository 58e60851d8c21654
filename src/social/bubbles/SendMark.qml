import QtQuick
import Engine
import Social

// Beside the user's own message: that it is on its way, how far its upload is, or the button to send it again.
Item {
    id: root
    required property OneMessgeAttribute message
    // A message that is through at once shows no sign.
    readonly property bool slow: message.sending && !patience.running

    width: Theme.touch
    height: Theme.touch

    Timer { id: patience; interval: 500; running: true }
    Spinner {
        objectName: "发送中"
        anchors.centerIn: parent
        visible: root.slow && !ring.visible
        size: 52 * Design.u
        color: Theme.inkOff
    }
    ProgressRing {
        id: ring
        objectName: "上传中"
        anchors.centerIn: parent
        visible: root.slow && value > 0 && value < 1
        width: Math.round(64 * Design.u)
        height: width
        thickness: 8 * Design.u
        value: root.message.progress
        color: Theme.accent
        track: Theme.line
    }
    IconButton {
        anchors.fill: parent
        visible: root.message.failed
        icon: "circle-alert"
        hint: "重新发送"
        color: Theme.bad
        onClicked: root.message.resend()
    }
}
