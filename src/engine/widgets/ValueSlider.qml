import QtQuick
import Engine

// A slider from `from` to `to`, in steps of `stepSize` when that is set. A press moves it to the finger.
// pointerDown(value) comes with the press, after the move; dragStart(value) and dragStop(value) around a drag;
// moved(value) with every change by the user. A binding that feeds `value` lives on; the finger goes first.
PressBase {
    id: root
    property real value: 0
    property real from: 0
    property real to: 1
    property real stepSize: 0
    property color fill: Theme.accent
    property color track: Theme.paperDeep
    property bool dragging: false
    signal dragStart(real value)
    signal dragStop(real value)
    signal pointerDown(real value)
    signal moved(real value)

    property real start: 0 // where the finger came down
    readonly property real knob: Math.round(60 * Design.u)
    readonly property real part: to === from ? 0 : Math.min(1, Math.max(0, (value - from) / (to - from)))

    implicitWidth: 600 * Design.u
    implicitHeight: Theme.touch
    activeFocusOnTab: enabled

    function follow(x) {
        const at = Math.min(1, Math.max(0, (x - knob / 2) / (width - knob)))
        take(from + at * (to - from))
    }
    function take(wanted) {
        let next = stepSize > 0 ? from + Math.round((wanted - from) / stepSize) * stepSize : wanted
        next = Math.min(Math.max(from, to), Math.max(Math.min(from, to), next))
        if (next === value)
            return
        Widgets.assign(root, "value", next)
        moved(next)
    }
    onDown: {
        start = point.x
        follow(point.x)
        pointerDown(value)
    }
    onDragged: x => {
        if (!dragging && Math.abs(x - start) < 10 * Design.u)
            return
        if (!dragging) {
            dragging = true
            dragStart(value)
        }
        follow(x)
    }
    onUp: {
        const was = dragging
        dragging = false
        if (was)
            dragStop(value)
    }
    Keys.onLeftPressed: take(value - (stepSize || (to - from) / 20))
    Keys.onRightPressed: take(value + (stepSize || (to - from) / 20))

    Rectangle {
        width: parent.width
        height: Math.round(14 * Design.u)
        radius: height / 2
        anchors.verticalCenter: parent.verticalCenter
        color: root.track
        Rectangle {
            width: handle.x + root.knob / 2
            height: parent.height
            radius: height / 2
            color: root.enabled ? root.fill : Theme.inkOff
        }
    }
    Rectangle {
        id: handle
        x: Math.round(root.part * (root.width - width))
        width: root.knob
        height: width
        radius: width / 2
        anchors.verticalCenter: parent.verticalCenter
        color: root.pressed ? Theme.accentSoft : Theme.card
        border.width: 2 * Theme.hairline
        border.color: root.enabled ? root.fill : Theme.inkOff
        FocusRing { around: root; radius: height / 2 }
    }
}
