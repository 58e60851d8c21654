import QtQuick
import Engine

// A button of the compose bar's "more" panel.
PressArea {
    id: root
    property alias icon: sign.name
    property alias text: label.text

    height: label.y + label.height + Theme.smallGap
    radius: Theme.radius
    Accessible.role: Accessible.Button
    Accessible.name: text

    Rectangle {
        id: plate
        anchors.horizontalCenter: parent.horizontalCenter
        y: Theme.smallGap
        width: Math.round(184 * Design.u)
        height: width
        radius: 1.5 * Theme.radius
        color: Theme.paperDeep
        Icon { id: sign; anchors.centerIn: parent; size: 84 * Design.u }
    }
    Label {
        id: label
        anchors.horizontalCenter: parent.horizontalCenter
        y: plate.y + plate.height + Theme.smallGap
        color: Theme.inkSoft
        font.pixelSize: Theme.small
    }
}
