import QtQuick
import Engine

// The cursor of fields to type in. For widgets.
Item {
    Rectangle {
        anchors.verticalCenter: parent.verticalCenter
        width: Math.max(2, Math.round(4 * Design.u))
        height: Math.round(64 * Design.u)
        color: Theme.accent
    }
}
