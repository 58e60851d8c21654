pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Practice

// The three octaves of the holes in a wooden case, along the bottom of the screen. An arrow hops over the key of `hole`.
Rectangle {
    id: root
    property int hole: -1
    property real seconds: 0 // drives the arrow
    property var hammerAges: []
    readonly property real keyWidth: keys.width / 21
    readonly property int wordsHeight: Math.round(Math.max(56 * Design.u, 1.25 * Theme.small))

    anchors.bottom: parent.bottom
    width: parent.width
    height: Math.round(350 * Design.u)
    color: "#8a5531"

    Rectangle { id: rim; width: parent.width; height: Math.round(8 * Design.u); color: "#b67c4b" }
    MoleKeys {
        id: keys
        x: Math.round((parent.width - width) / 2)
        y: rim.height + root.wordsHeight
        width: Math.round(Math.min(parent.width - 2 * Theme.gap, 3200 * Design.u))
        height: Math.round(340 * Design.u) - y
        hole: root.hole

        Repeater {
            model: ["低音", "中音", "高音"]
            Label {
                required property int index
                required property string modelData
                x: (7 * index + 3.5) * root.keyWidth - width / 2
                y: -(root.wordsHeight + height) / 2
                text: modelData
                color: Theme.nightInk
                font.pixelSize: Theme.small
                strong: true
            }
        }
        Repeater {
            model: 21
            Rectangle { // a key that has just been struck
                required property int index
                x: index * root.keyWidth
                y: Math.round(0.47 * keys.height) // below the black keys
                width: root.keyWidth
                height: keys.height - y
                radius: Theme.smallRadius
                visible: root.hammerAges[index] >= 0
                color: "#70ffc93c"
            }
        }
        MoleProp {
            x: Math.round((root.hole + 0.5) * root.keyWidth - width / 2)
            y: Math.round((-80 - 36 * Math.abs(Math.sin(5 * root.seconds))) * Design.u)
            width: Math.round(130 * Design.u)
            height: width
            visible: root.hole >= 0
            shape: MoleProp.Arrow
            hole: root.hole
        }
    }
}
