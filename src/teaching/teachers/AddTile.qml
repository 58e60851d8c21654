import QtQuick
import Engine

// An empty place in a form, which a tap fills.
PressArea {
    id: root
    property string icon: "plus"
    property string text

    radius: Theme.smallRadius
    Accessible.name: text

    Rectangle { anchors.fill: parent; z: -1; radius: root.radius; color: Theme.paperDeep }
    Column {
        anchors.centerIn: parent
        spacing: Theme.smallGap
        Icon { anchors.horizontalCenter: parent.horizontalCenter; name: root.icon; size: 84 * Design.u; color: Theme.inkSoft }
        Label { text: root.text; color: Theme.inkSoft; font.pixelSize: Theme.small }
    }
}
