import QtQuick
import Engine

// Shows the keyboard's focus around a widget. For widgets only: `FocusRing { around: root; radius: ... }`.
Rectangle {
    property PressBase around: parent as PressBase

    anchors.fill: parent
    anchors.margins: -8 * Design.u
    visible: around.focusShown
    color: "transparent"
    border.color: Theme.ink
    border.width: 2 * Theme.hairline

    // What shows on a dark page.
    Rectangle {
        anchors.fill: parent
        anchors.margins: parent.border.width
        radius: parent.radius - parent.border.width
        color: "transparent"
        border.color: Theme.nightInk
        border.width: parent.border.width
    }
}
