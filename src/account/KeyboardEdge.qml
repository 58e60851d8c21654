pragma ComponentBehavior: Bound
import QtQuick
import Engine

// The keys of a piano along a lower edge, one of them lit.
Item {
    id: root
    property int count: Math.max(1, Math.ceil(width / (124 * Design.u))) // white keys
    property int lit: Math.floor(count * 0.62)
    readonly property real key: width / count

    height: 250 * Design.u
    clip: true

    Rectangle {
        anchors.fill: parent
        color: Theme.card
    }
    Rectangle {
        x: Math.round(root.lit * root.key)
        width: Math.round(root.key)
        height: parent.height
        color: Theme.accentSoft
    }
    Repeater {
        model: root.count - 1
        Item {
            id: gap
            required property int index
            x: Math.round((index + 1) * root.key)
            Rectangle {
                width: Theme.hairline
                height: root.height
                color: Theme.line
            }
            Rectangle {
                visible: gap.index % 7 !== 2 && gap.index % 7 !== 6 // no black key between E and F, B and C
                x: -Math.round(width / 2)
                y: -radius
                width: Math.round(root.key * 0.56)
                height: root.height * 0.58
                radius: Theme.smallRadius
                color: Theme.ink
            }
        }
    }
    Rectangle {
        width: parent.width
        height: Theme.hairline
        color: Theme.line
    }
}
