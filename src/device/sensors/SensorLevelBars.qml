pragma ComponentBehavior: Bound
import QtQuick
import Engine

// The sensitivity level of one end of the keys, as rising bars.
Row {
    id: root
    property string title
    property int level: 1
    property int levels: 10
    signal barClicked(int index)

    Label {
        anchors.verticalCenter: parent.verticalCenter
        width: Math.round(280 * Design.u)
        text: root.title + " " + root.level + " 级"
        strong: true
    }
    Repeater {
        model: root.levels
        PressBase {
            id: bar
            required property int index
            objectName: root.title + (index + 1)
            width: Theme.touch
            height: Theme.touch
            reach: 0
            Accessible.role: Accessible.Button
            Accessible.name: objectName
            onClicked: root.barClicked(index)
            Rectangle {
                anchors { bottom: parent.bottom; horizontalCenter: parent.horizontalCenter }
                width: parent.width - Theme.smallGap
                height: Math.round(parent.height * (0.4 + 0.6 * bar.index / (root.levels - 1)))
                radius: Theme.smallRadius
                color: bar.index >= root.level ? Theme.paperDeep : root.enabled ? Theme.accent : Theme.inkOff
            }
        }
    }
}
