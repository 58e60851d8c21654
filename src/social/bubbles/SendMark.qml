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
    ProgressRing { // not the Spinner, whose bars would look like a voice that sounds
        id: ring
        readonly property bool measured: root.message.progress > 0 && root.message.progress < 1
        property real turn

        objectName: "发送中"
        anchors.centerIn: parent
        visible: root.slow
        width: Math.round(60 * Design.u)
        height: width
        thickness: 8 * Design.u
        value: measured ? root.message.progress : 0.25
        rotation: measured ? 0 : turn
        color: measured ? Theme.accent : Theme.inkFaint
        track: Theme.line
        NumberAnimation on turn { running: ring.visible && !ring.measured; from: 0; to: 360; duration: 1100; loops: Animation.Infinite }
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
