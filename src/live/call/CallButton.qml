import QtQuick
import Engine

// A round button of the call's page, with its word below it.
Column {
    id: root
    property alias icon: button.icon
    property alias ground: button.ground
    property alias color: button.color
    property alias size: button.size
    property alias text: button.hint
    signal clicked()

    width: Math.round(200 * Design.u)
    spacing: Theme.smallGap

    IconButton {
        id: button
        anchors.horizontalCenter: parent.horizontalCenter
        size: 80 * Design.u
        filled: true
        ground: "#4a423d"
        color: Theme.nightInk
        onClicked: root.clicked()
    }
    Label {
        anchors.horizontalCenter: parent.horizontalCenter
        text: root.text
        color: Theme.nightInk
        font.pixelSize: Theme.tiny

        MouseArea { anchors.fill: parent; onClicked: root.clicked() }
    }
}
