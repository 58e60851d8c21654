pragma ComponentBehavior: Bound
import QtQuick
import Engine

// An endless wheel of numbers that swell towards the middle; let go, it glides to the nearest one, `current`.
// Its items carry `numbers`; with `objectName: "SelectMinute"` it counts from 01 to 88 by itself. The three curves
// take an item's place from 0 (below) to 1 (above); the middle is at 0.45. See ScrollFlow.h for the settings.
Item {
    id: root
    property alias itemCount: script.itemCount
    property alias numbers: script.numbers
    property alias startValue: script.startValue
    property alias addValue: script.addValue
    property alias animSpeed: script.animSpeed
    property alias span: script.span
    property real maxScale: 1
    property var positionCurve: t => t - 0.45
    property var scaleCurve: t => 1 - 0.8 * Math.abs(t - 0.45)
    property var apaCurve: t => Math.max(0, 1 - 2 * Math.abs(t - 0.45))
    readonly property int current: script.labels[script.currentIndex] ?? 0

    implicitWidth: 300 * Design.u
    implicitHeight: Math.round(span * 1.1)
    clip: true

    ScrollFlow { id: script; span: 500 * Design.u; selectMinute: root.objectName === "SelectMinute" }
    Rectangle {
        anchors.verticalCenter: parent.verticalCenter
        width: parent.width
        height: Math.round(root.span * root.addValue / 100)
        radius: Theme.smallRadius
        color: Theme.accentSoft
        z: -1000
    }
    Repeater {
        model: script.count
        Label {
            required property int index
            readonly property real v: script.values[index] ?? 0
            x: (root.width - width) / 2
            y: (root.height - height) / 2 - root.positionCurve.call(root, v / 100) * root.span
            z: -v
            visible: v >= -10 && v <= 100
            opacity: root.apaCurve.call(root, v / 100)
            font.pixelSize: Math.max(1, Math.trunc(root.scaleCurve.call(root, v / 100) * root.maxScale * 60) * Design.u)
            text: String(script.labels[index]).padStart(script.selectMinute ? 2 : 1, "0")
            strong: index === script.currentIndex
            color: strong ? Theme.accent : Theme.ink
        }
    }
    MouseArea {
        property real lastY: 0
        anchors.fill: parent
        preventStealing: true
        onPressed: mouse => lastY = mouse.y
        onPositionChanged: mouse => {
            script.drag(lastY - mouse.y)
            lastY = mouse.y
        }
        onReleased: script.release()
        onCanceled: script.release()
    }
    WheelSteps { onStepped: steps => script.step(steps) }
}
