import QtQuick
import Engine

// One score of a result: its name, its bar and its number.
Item {
    id: root
    property string name
    property int score
    property color fill: Theme.accent
    property real value

    implicitHeight: 140 * Design.u

    Label {
        id: label
        anchors.verticalCenter: parent.verticalCenter
        width: 170 * Design.u
        text: root.name
        font.pixelSize: Theme.heading
        color: Theme.inkSoft
    }
    ProgressLine {
        anchors.left: label.right
        anchors.right: number.left
        anchors.verticalCenter: parent.verticalCenter
        height: Math.round(28 * Design.u)
        value: root.value
        fill: root.fill
    }
    Label {
        id: number
        anchors.right: parent.right
        anchors.verticalCenter: parent.verticalCenter
        width: 130 * Design.u
        horizontalAlignment: Text.AlignRight
        text: root.score
        font.pixelSize: Theme.heading
        strong: true
    }
}
