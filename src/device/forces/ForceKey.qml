import QtQuick
import Engine

// One key in the grid: its number, its force, and a dot while that force is not in the piano.
PressArea {
    id: root
    required property int keyNum
    required property int power
    required property bool black
    required property bool unsaved
    property bool tested: false
    readonly property color ink: tested ? Theme.accentInk : Theme.ink

    objectName: "key" + keyNum
    radius: Theme.smallRadius
    Accessible.role: Accessible.Button
    Accessible.name: keyNum + "号键"

    Rectangle {
        z: -1
        anchors.fill: parent
        radius: root.radius
        color: root.tested ? Theme.accent : root.black ? Theme.line : Theme.card
        border.color: Theme.line
        border.width: root.tested ? 0 : Theme.hairline
    }
    Label {
        anchors { horizontalCenter: parent.horizontalCenter; verticalCenter: parent.verticalCenter; verticalCenterOffset: -20 * Design.u }
        text: root.keyNum
        color: root.ink
        font.pixelSize: 44 * Design.u
        strong: true
    }
    Label {
        anchors { horizontalCenter: parent.horizontalCenter; verticalCenter: parent.verticalCenter; verticalCenterOffset: 28 * Design.u }
        text: root.power > 0 ? root.power : "–"
        color: root.tested ? root.ink : root.unsaved ? Theme.accentPressed : Theme.inkSoft
        font.pixelSize: Theme.tiny
    }
    Rectangle {
        visible: root.unsaved
        anchors { top: parent.top; right: parent.right; margins: 10 * Design.u }
        width: Math.round(16 * Design.u)
        height: width
        radius: width / 2
        color: root.tested ? root.ink : Theme.accent
    }
}
