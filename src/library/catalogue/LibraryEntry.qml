import QtQuick
import Engine

// A large way into a part of the library, at the top of its tab.
PressArea {
    id: root
    property string title
    property string note
    property string icon
    property bool dark: false

    height: Math.round(232 * Design.u)
    radius: Theme.radius

    Rectangle {
        z: -1
        anchors.fill: parent
        radius: root.radius
        color: root.dark ? Theme.night : Theme.accentSoft
    }
    Column {
        x: Theme.gap + 6 * Design.u
        width: sign.x - x
        anchors.verticalCenter: parent.verticalCenter
        Label {
            width: parent.width
            text: root.title
            color: root.dark ? Theme.nightInk : Theme.ink
            font.pixelSize: Theme.heading
            strong: true
        }
        Label {
            width: parent.width
            text: root.note
            color: root.dark ? Theme.line : Theme.inkSoft
            font.pixelSize: Theme.tiny
        }
    }
    Icon {
        id: sign
        anchors { right: parent.right; rightMargin: Theme.gap + 6 * Design.u; verticalCenter: parent.verticalCenter }
        name: root.icon
        size: 80 * Design.u
        color: root.dark ? Theme.accentSoft : Theme.accent
    }
}
