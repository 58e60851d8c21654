import QtQuick
import Engine

// The lower edge of a page as the keys of a piano, one of them lit.
Item {
    id: root
    readonly property int count: Math.max(1, Math.ceil(width / (124 * Design.u)))
    readonly property real key: width / count
    readonly property int lit: Math.floor(count * 0.62)

    height: 250 * Design.u
    clip: true

    Repeater {
        model: root.count
        Rectangle {
            required property int index
            x: Math.round(index * root.key)
            width: Math.round((index + 1) * root.key) - x - Theme.hairline
            height: root.height + radius
            radius: Theme.smallRadius
            color: index === root.lit ? Theme.accentSoft : Theme.card
            border.width: Theme.hairline
            border.color: index === root.lit ? Theme.accent : Theme.line
        }
    }
    Repeater {
        model: root.count - 1
        Rectangle {
            required property int index
            visible: index % 7 !== 2 && index % 7 !== 6 // no black key between E and F, B and C
            x: Math.round((index + 1) * root.key - width / 2)
            y: -radius
            width: Math.round(root.key * 0.56)
            height: root.height * 0.58
            radius: Theme.smallRadius
            color: Theme.ink
        }
    }
}
