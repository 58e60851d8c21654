import QtQuick
import Engine
import Shell

// The first-use guide over the whole screen. `steps`: [{step, target, title, text}], `target` being the item that
// the step frames. Touches inside that frame go to the item, all others nowhere; when the item was used, used() leads on.
Item {
    id: root
    property var steps: []
    signal finished()

    anchors.fill: parent
    z: 120

    readonly property var step: steps.find(s => s.step === script.step) || {title: "", text: ""}
    property rect frame
    readonly property point middle: Qt.point(frame.x + frame.width / 2, frame.y + frame.height / 2)
    readonly property real diameter: Math.hypot(frame.width, frame.height) / 2

    function used() {
        if (visible)
            script.next()
    }
    function aim() {
        if (!step.target)
            return
        frame = step.target.mapToItem(root, 0, 0, step.target.width, step.target.height)
        // From beyond the farthest corner of the screen
        shrink.from = Math.hypot(Math.max(middle.x, width - middle.x), Math.max(middle.y, height - middle.y))
        shrink.restart()
    }
    onWidthChanged: Qt.callLater(aim)
    onHeightChanged: Qt.callLater(aim)

    Guide {
        id: script
        steps: root.steps.filter(s => s.target).map(s => s.step)
        onAimed: Qt.callLater(root.aim)
        onFinished: root.finished()
    }
    BackHandler { enabled: root.visible; onBack: script.FinishClick() }

    GuideShade {
        anchors.fill: parent
        color: "#c01f1a17"
        centre: root.middle
        NumberAnimation on radius {
            id: shrink
            running: false
            to: root.diameter
            duration: 900
            easing.type: Easing.OutExpo
        }
    }
    Rectangle {
        visible: !shrink.running
        x: root.middle.x - width / 2
        y: root.middle.y - height / 2
        width: 2 * root.diameter
        height: width
        radius: width / 2
        color: "transparent"
        border.width: 2 * Theme.hairline
        border.color: Theme.accent
    }
    MouseArea { // outside the frame nothing is reached
        anchors.fill: parent
        hoverEnabled: true
        onWheel: wheel => wheel.accepted = true
        containmentMask: QtObject {
            function contains(point: point) : bool {
                let f = root.frame
                return point.x < f.x || point.y < f.y || point.x >= f.x + f.width || point.y >= f.y + f.height
            }
        }
    }
    Rectangle {
        readonly property bool above: root.middle.y > root.height / 2
        visible: script.step >= 0
        x: Math.max(Theme.pagePadding, Math.min(root.width - width - Theme.pagePadding, root.middle.x - width / 2))
        y: Math.round(above ? root.middle.y - root.diameter - Theme.bigGap - height : root.middle.y + root.diameter + Theme.bigGap)
        width: Math.min(root.width - 2 * Theme.pagePadding, 900 * Design.u)
        height: words.height + 2 * Theme.pagePadding
        radius: 1.5 * Theme.radius
        color: Theme.card
        Column {
            id: words
            x: Theme.pagePadding
            y: Theme.pagePadding
            width: parent.width - 2 * x
            spacing: Theme.smallGap
            Label { width: parent.width; text: root.step.title; font.pixelSize: Theme.heading; strong: true }
            Label { width: parent.width; text: root.step.text; color: Theme.inkSoft; wrapMode: Text.Wrap }
            Item { width: 1; height: Theme.smallGap }
            Row {
                anchors.right: parent.right
                spacing: Theme.gap
                PushButton { visible: !script.last; kind: "quiet"; text: "跳过"; onClicked: script.FinishClick() }
                PushButton { text: script.last ? "开始弹琴" : "下一步"; onClicked: script.next() }
            }
        }
    }
}
