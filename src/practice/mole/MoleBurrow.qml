import QtQuick
import Engine
import Practice

// A mole in its mound, which is this item; the mole stands out above it. Give it a width.
Item {
    id: root
    property int hole: -1        // the note on the mound's sign
    property int scarf: hole     // the note whose colour the mole wears
    property int kind: 0
    property int face: MolePicture.Smiling
    property real rise: 1        // 0 in the ground, 1 up
    property real sway: 0        // to the right, in 300ths of the width
    property bool hasMound: true // false where one is drawn already
    readonly property real unit: width / 300

    height: Math.round(0.6 * width)

    MoleProp { anchors.fill: parent; visible: root.hasMound; shape: MoleProp.Mound; hole: root.hole }
    Item {
        width: parent.width
        height: Math.round(330 * root.unit)
        y: Math.round(90 * root.unit) - height
        clip: true
        MolePicture {
            x: Math.round((parent.width - width) / 2 + root.sway * root.unit)
            y: Math.round(parent.height - root.rise * 0.96 * height)
            width: Math.round(236 * root.unit)
            height: Math.round(1.1 * width)
            kind: root.kind
            face: root.face
            hole: root.scarf
        }
    }
    MoleProp { anchors.fill: parent; shape: MoleProp.Rim; hole: root.hole }
}
