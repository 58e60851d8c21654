import QtQuick
import Engine

// The KeyboardLift of the comment input on a dark player: the bar's lower margin stays behind the keyboard, and the
// bar turns light while it is edited. Bind its colours to `ground`, `fieldGround` and `ink`.
KeyboardLift {
    readonly property color ground: editing ? "white" : "transparent"
    readonly property color fieldGround: "#0df7f7f7"
    readonly property color ink: editing ? "black" : "#e5e5e5"

    sink: 92 * Design.u
}
