pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Account

// The cover of a class. Without a picture it is a melody on a ground whose colour is the anchor's own.
Rectangle {
    id: root
    property alias address: picture.address
    property string anchorId
    readonly property var grounds: ["#3d4a44", "#5a3a2e", "#39435a", "#54394a", "#56492f"]

    radius: Theme.radius
    color: picture.ready ? "transparent" : grounds[Number(anchorId) % grounds.length]

    Repeater {
        model: picture.ready ? 0 : 1
        FlowingStaff {
            y: Math.round(0.16 * root.height)
            width: root.width
            height: root.height - y
            space: width / 20
            line: "#40faf6ee"
            ink: Theme.nightInk
            accent: "#f0a878"
        }
    }
    Picture {
        id: picture
        anchors.fill: parent
        radius: root.radius
        placeholder: ""
        ground: "transparent"
    }
}
