import QtQuick
import Engine

// The sign that lies on a video which isn't running.
Rectangle {
    id: root
    property real size: 132 * Design.u
    property alias icon: sign.name

    width: Math.round(size)
    height: width
    radius: width / 2
    color: Theme.shade

    Icon {
        id: sign
        anchors.centerIn: parent
        name: "play"
        size: 0.48 * root.size
        color: Theme.nightInk
    }
}
