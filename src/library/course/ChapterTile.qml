import QtQuick
import Engine

// The way to the beginning of one of the lesson's chapters.
PressArea {
    id: root
    property string icon
    property string number
    property string title

    height: Math.round(320 * Design.u)
    radius: Theme.radius

    Rectangle { z: -1; anchors.fill: parent; radius: root.radius; color: Theme.accentSoft }
    Column {
        anchors.centerIn: parent
        Icon { anchors.horizontalCenter: parent.horizontalCenter; name: root.icon; size: 96 * Design.u; color: Theme.accent }
        Item { width: 1; height: Theme.smallGap }
        Label { anchors.horizontalCenter: parent.horizontalCenter; text: root.number; color: Theme.inkSoft; font.pixelSize: Theme.tiny }
        Label { anchors.horizontalCenter: parent.horizontalCenter; text: root.title; strong: true }
    }
}
