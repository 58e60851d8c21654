import QtQuick
import Engine

// What fields to type in share: label above, box, error below. For widgets.
Column {
    id: root
    property string label
    property string error
    property bool active: false
    readonly property real lineBoxHeight: Math.max(Theme.touch, Math.round(144 * Design.u))
    property real boxHeight: lineBoxHeight
    default property alias content: box.data

    width: parent ? parent.width : implicitWidth
    spacing: 14 * Design.u

    Label {
        visible: text !== ""
        width: parent.width
        text: root.label
        color: Theme.inkSoft
        font.pixelSize: Theme.small
    }
    Rectangle {
        id: box
        width: parent.width
        height: root.boxHeight
        radius: Theme.radius
        color: enabled ? Theme.card : Theme.paperDeep
        border.width: (root.active || root.error !== "" ? 2 : 1) * Theme.hairline
        border.color: root.error !== "" ? Theme.bad : root.active ? Theme.accent : Theme.line
    }
    Row {
        visible: root.error !== ""
        width: parent.width
        spacing: 12 * Design.u
        Icon {
            id: alarm
            name: "circle-alert"
            size: 44 * Design.u
            color: Theme.bad
        }
        Label {
            width: parent.width - alarm.width - parent.spacing
            text: root.error
            color: Theme.bad
            font.pixelSize: Theme.small
            wrapMode: Text.Wrap
            maximumLineCount: 3
            topPadding: Math.round((alarm.height - 1.45 * font.pixelSize) / 2)
        }
    }
}
