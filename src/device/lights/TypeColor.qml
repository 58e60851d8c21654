import QtQuick
import Engine

// A lettered tile that turns grey while it is held.
PressBase {
    id: root
    property alias text: label.text

    Rectangle {
        anchors.fill: parent
        radius: Theme.radius
        color: root.pressed ? Theme.line : Theme.paperDeep
    }
    Label { id: label; anchors.centerIn: parent; color: root.pressed ? Theme.inkOff : Theme.inkSoft; strong: true }
}
