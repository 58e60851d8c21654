import QtQuick
import Engine
import Practice

// A board in the middle of the meadow, with a mole that looks over its upper edge. Children stand in a column.
Card {
    id: root
    property int kind: 0
    property alias face: mole.face
    default property alias rows: column.data

    anchors.centerIn: parent
    anchors.verticalCenterOffset: Math.round(60 * Design.u)
    padding: Theme.bigGap
    radius: 2 * Theme.radius
    border.color: "#7a4b2a"
    border.width: Math.round(8 * Design.u)

    Column {
        id: column
        spacing: Theme.gap
    }
    MolePicture {
        id: mole
        parent: root
        x: Math.round((root.width - width) / 2)
        y: 1 - height
        width: Math.round(340 * Design.u)
        height: Math.round(1.1 * width)
        kind: root.kind
        hole: root.kind
    }
}
