import QtQuick
import Engine

// Makes anything pressable: put it around or over the content. Signals: clicked, down, up, entered, exited,
// dragged(x, y), longPressed (after `durationThreshold` seconds, then no click); `point` is the pointer's place.
// While pressed it is tinted; `tint: "transparent"` leaves that out, `pressed` serves a feedback of your own.
PressBase {
    id: root
    property color tint: Theme.tint
    property real radius: 0

    activeFocusOnTab: enabled

    Rectangle {
        anchors.fill: parent
        visible: root.pressed
        color: root.tint
        radius: root.radius
    }
    FocusRing { radius: root.radius }
}
