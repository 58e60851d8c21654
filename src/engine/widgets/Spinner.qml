pragma ComponentBehavior: Bound
import QtQuick
import Engine

// "Something is under way": four bars that swing like a level meter. Runs only while it is seen.
Item {
    id: root
    property real size: 96 * Design.u
    property color color: Theme.accent

    implicitWidth: Math.round(size)
    implicitHeight: Math.round(size)

    property real beat
    NumberAnimation on beat {
        running: root.visible
        from: 0
        to: 2 * Math.PI
        duration: 1100
        loops: Animation.Infinite
    }
    Repeater {
        model: 4
        Rectangle {
            required property int index
            readonly property real swing: 0.5 + 0.5 * Math.sin(root.beat - index * 1.1)
            width: Math.max(2, Math.round(root.size * 0.14))
            height: Math.round(root.size * (0.28 + 0.62 * swing))
            x: Math.round(root.size * (0.08 + 0.235 * index))
            y: Math.round((root.size - height) / 2)
            radius: width / 2
            color: root.color
        }
    }
}
