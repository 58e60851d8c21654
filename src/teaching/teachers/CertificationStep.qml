import QtQuick
import Engine

// One step of the certification form: its number, which becomes a green tick when it is done, its title and its content.
Column {
    id: root
    property int number
    property string title
    property bool done: false

    width: parent.width
    spacing: Theme.smallGap * 1.5

    Row {
        spacing: Theme.smallGap * 1.5
        Rectangle {
            anchors.verticalCenter: parent.verticalCenter
            width: Math.round(68 * Design.u)
            height: width
            radius: width / 2
            color: root.done ? Theme.good : Theme.card
            border { color: root.done ? Theme.good : Theme.inkOff; width: Theme.hairline }
            Label { anchors.centerIn: parent; visible: !root.done; text: root.number; color: Theme.inkSoft; font.pixelSize: Theme.small }
            Icon { anchors.centerIn: parent; visible: root.done; name: "check"; size: 44 * Design.u; color: Theme.accentInk }
        }
        Label { anchors.verticalCenter: parent.verticalCenter; text: root.title; strong: true }
    }
}
