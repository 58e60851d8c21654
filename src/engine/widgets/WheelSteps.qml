import QtQuick

// Turns the mouse wheel, or the small movements of a touchpad, into whole steps. Presses go through. For widgets.
MouseArea {
    property real rest: 0
    /// Positive towards the rows below.
    signal stepped(int steps)

    anchors.fill: parent
    acceptedButtons: Qt.NoButton
    onWheel: wheel => {
        rest -= wheel.angleDelta.y / 120
        const steps = Math.trunc(rest)
        rest -= steps
        if (steps !== 0)
            stepped(steps)
    }
}
