import QtQuick
import Engine

// How far something is, `value` from 0 to 1.
Rectangle {
    id: root
    property real value: 0
    property color fill: Theme.accent

    implicitWidth: 400 * Design.u
    implicitHeight: Math.round(14 * Design.u)
    radius: height / 2
    color: Theme.paperDeep

    Rectangle {
        readonly property real part: Math.min(1, Math.max(0, root.value))
        visible: part > 0
        width: Math.max(height, Math.round(parent.width * part))
        height: parent.height
        radius: height / 2
        color: root.fill
    }
}
