import QtQuick
import Engine

// The avatar of a profile, in a ring on the lower edge of the cover.
Rectangle {
    id: root
    required property real coverHeight
    property alias address: picture.address
    signal clicked()

    x: -Theme.smallGap / 2
    y: coverHeight - Math.round(0.46 * height)
    width: Math.round(288 * Design.u)
    height: width
    radius: width / 2
    color: Theme.paper

    RoundPicture {
        id: picture
        objectName: "avatar"
        anchors.centerIn: parent
        size: root.width - 2 * Math.round(12 * Design.u)
        ground: Theme.accentSoft
    }
    PressArea { anchors.fill: parent; radius: root.radius; onClicked: root.clicked() }
}
