import QtQuick
import Engine

// One score of a result: its name, and a bar and a number that rise to it when they come into view.
Item {
    id: root
    property string name
    property int score
    property color fill: Theme.accent
    property real risen

    implicitHeight: 110 * Design.u

    NumberAnimation on risen {
        running: root.visible
        from: 0
        to: 1
        duration: 1200
        easing.type: Easing.OutCubic
    }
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
        value: root.risen * root.score / 100
        fill: root.fill
    }
    Label {
        id: number
        anchors.right: parent.right
        anchors.verticalCenter: parent.verticalCenter
        width: 130 * Design.u
        horizontalAlignment: Text.AlignRight
        text: Math.round(root.risen * root.score)
        font.pixelSize: Theme.heading
        strong: true
    }
}
