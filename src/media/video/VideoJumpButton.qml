import QtQuick
import Engine
import Media

// Jumps so many seconds forward, or back when negative. For VideoControls.
IconButton {
    id: root
    required property VideoPlayer player
    required property int seconds

    repeats: true
    icon: seconds < 0 ? "rotate-ccw" : "rotate-cw"
    hint: (seconds < 0 ? "后退" : "快进") + Math.abs(seconds) + "秒"
    size: 96 * Design.u
    onClicked: player.jump(seconds)

    Label {
        anchors.centerIn: parent
        text: Math.abs(root.seconds)
        color: root.color
        font.pixelSize: Theme.tiny
        strong: true
    }
}
