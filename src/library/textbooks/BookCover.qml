import QtQuick
import Engine

// A closed book: its cover, the edge of its pages and its shadow. Give it a width.
Item {
    id: root
    property alias address: picture.address
    readonly property real proportion: 1.4
    readonly property int depth: Math.max(2, width / 40)

    height: Math.round(width * proportion)

    Rectangle { x: 2 * root.depth; y: 2 * root.depth; width: root.width - root.depth; height: root.height - y; radius: root.depth; color: "#38402810" }
    Rectangle { x: root.depth; y: root.depth; width: root.width - x; height: root.height - 1.5 * y; color: Theme.card }
    Picture {
        id: picture
        width: root.width - root.depth
        height: root.height
        radius: root.depth
        fill: Picture.Stretch
        placeholder: "book-open"
    }
}
