import QtQuick
import Engine
import Home

// The first-use guide over the whole scene. Touches inside the frame go to the framed control and lead on; all others,
// and all keys but Enter and Tab (between its own buttons), go nowhere.
FocusScope {
    id: root
    property Item target
    property rect frame
    readonly property point middle: Qt.point(frame.x + frame.width / 2, frame.y + frame.height / 2)
    readonly property real diameter: Math.hypot(frame.width, frame.height) / 2

    anchors.fill: parent
    z: Stacking.GuideLevel
    visible: script.shown

    // The control may still be loading or sliding in.
    function aim() {
        const before = target
        target = shade.shownItem(parent, script.target)
        frame = target ? target.mapToItem(root, 0, 0, target.width, target.height) : Qt.rect(width / 2, height / 2, 0, 0)
        if (target && target !== before)
            shrink.restart()
    }
    Timer { interval: 50; repeat: true; triggeredOnStart: true; running: root.visible; onTriggered: root.aim() }

    Guide {
        id: script
        targetFound: root.target !== null
        onStepChanged: root.aim()
        onPressTarget: if (root.target) (root.target as PressBase).clicked()
    }
    BackHandler { onBack: script.FinishClick() }
    KeyboardLayer {}
    Keys.onPressed: event => {
        if (event.key === Qt.Key_Return || event.key === Qt.Key_Enter)
            script.next()
        event.accepted = true
    }

    GuideShade {
        id: shade
        property real open: 0 // 1: as far as the farthest corner of the screen
        readonly property real farthest: Math.hypot(Math.max(root.middle.x, width - root.middle.x), Math.max(root.middle.y, height - root.middle.y))
        anchors.fill: parent
        color: "#c01f1a17"
        centre: root.middle
        radius: root.diameter + open * (farthest - root.diameter)
        NumberAnimation { id: shrink; target: shade; property: "open"; from: 1; to: 0; duration: 900; easing.type: Easing.OutExpo }
    }
    Item { // only watches: the touch itself is the control's
        z: 1
        x: root.frame.x
        y: root.frame.y
        width: root.frame.width
        height: root.frame.height
        PointHandler {
            property string touched
            // After the control has had its click, which may have led on already.
            onActiveChanged: active ? touched = script.target : Qt.callLater(() => { if (touched === script.target) script.used() })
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
                return !script.passesTouch || point.x < f.x || point.y < f.y || point.x >= f.x + f.width || point.y >= f.y + f.height
            }
        }
    }
    Rectangle {
        readonly property bool above: root.middle.y > root.height / 2
        visible: root.target !== null
        x: Math.max(Theme.pagePadding, Math.min(root.width - width - Theme.pagePadding, root.middle.x - width / 2))
        readonly property real beside: above ? root.middle.y - root.diameter - Theme.bigGap - height : root.middle.y + root.diameter + Theme.bigGap
        y: Math.round(Math.max(Theme.pagePadding, Math.min(root.height - height - Theme.pagePadding, beside)))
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
            Label { width: parent.width; text: script.title; font.pixelSize: Theme.heading; strong: true }
            Label { width: parent.width; text: script.text; color: Theme.inkSoft; wrapMode: Text.Wrap }
            Item { width: 1; height: Theme.smallGap }
            Item {
                width: parent.width
                height: buttons.height
                Label { anchors.verticalCenter: parent.verticalCenter; text: script.count; color: Theme.inkFaint; font.pixelSize: Theme.small }
                Row {
                    id: buttons
                    anchors.right: parent.right
                    spacing: Theme.gap
                    PushButton { visible: !script.last; kind: "quiet"; text: "跳过"; onClicked: script.FinishClick() }
                    PushButton { text: script.nextText; onClicked: script.next() }
                }
            }
        }
    }
}
