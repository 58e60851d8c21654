pragma ComponentBehavior: Bound
import QtQuick
import Engine

// The name of the game on three toy blocks.
Row {
    id: root
    property real size: 260 * Design.u

    spacing: Math.round(0.1 * size)
    Repeater {
        model: [{sign: "打", colour: "#e5484d", tilt: -7}, {sign: "地", colour: "#f2801e", tilt: 4}, {sign: "鼠", colour: "#3f74dd", tilt: -4}]
        Rectangle {
            id: block
            required property var modelData
            width: Math.round(root.size)
            height: width
            radius: 0.24 * width
            rotation: modelData.tilt
            antialiasing: true
            color: modelData.colour
            border.color: Theme.card
            border.width: Math.round(0.05 * width)
            Label {
                anchors.centerIn: parent
                text: block.modelData.sign
                color: Theme.card
                font.pixelSize: Math.max(1, 0.64 * block.width)
                strong: true
            }
        }
    }
}
