import QtQuick
import Engine

// One of the four passes of the sensor calibration.
Card {
    id: root
    property int number
    property string title
    property bool selected: false
    property bool done: false

    implicitHeight: Math.round(176 * Design.u)
    padding: 0
    pressable: true
    color: selected ? Theme.accentSoft : Theme.card
    border.color: selected ? Theme.accent : Theme.line

    Row {
        x: Math.round((root.width - width) / 2)
        height: root.height
        spacing: Theme.gap
        Rectangle {
            anchors.verticalCenter: parent.verticalCenter
            width: Math.round(88 * Design.u)
            height: width
            radius: width / 2
            color: root.done ? Theme.good : root.selected ? Theme.accent : Theme.paperDeep
            Icon { anchors.centerIn: parent; visible: root.done; name: "check"; size: 56 * Design.u; color: Theme.accentInk }
            Label {
                anchors.centerIn: parent
                visible: !root.done
                text: root.number
                strong: true
                color: root.selected ? Theme.accentInk : Theme.inkSoft
            }
        }
        Label {
            anchors.verticalCenter: parent.verticalCenter
            text: root.title
            strong: true
            color: root.selected ? Theme.accent : Theme.ink
        }
    }
}
