pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Workshop

// The pole exercise: a scale that moves past a pole.
Page {
    id: page
    readonly property real space: 44 * Design.u

    LineMove { id: mover }
    PoleDetection { id: script; line: mover }

    PageHeader { id: header; title: "跟杆练习"; onBack: page.close() }
    PressArea {
        anchors { fill: parent; topMargin: header.height }
        tint: "transparent"
        focus: true
        onDown: script.anyKeyDown()
        Keys.onPressed: script.anyKeyDown()
    }
    Column {
        anchors.centerIn: parent
        width: parent.width - 2 * Theme.pagePadding
        spacing: Theme.bigGap

        Rectangle {
            id: staff
            width: parent.width
            height: 10 * page.space
            radius: Theme.radius
            color: Theme.card
            clip: true
            Repeater {
                model: 5
                Rectangle {
                    required property int index
                    y: (3 + index) * page.space
                    width: staff.width
                    height: Theme.hairline
                    color: Theme.inkSoft
                }
            }
            Rectangle {
                id: pole
                x: staff.width / 4
                y: page.space
                width: 3 * Theme.hairline
                height: 8 * page.space
                color: Theme.accent
            }
            Repeater {
                model: script.noteCount
                Rectangle {
                    required property int index
                    x: pole.x + (mover.lineX + index * script.noteGap - script.poleX) * Design.u
                    y: (6.5 - index / 2) * page.space
                    width: 1.3 * page.space
                    height: page.space
                    radius: height / 2
                    color: Theme.ink
                }
            }
        }
        ValueSlider {
            width: parent.width
            enabled: false
            to: (script.noteCount + 1) * script.noteGap
            value: mover.travelled
        }
        CentredText { text: "音符碰到竖杆就会停下，按任意键继续"; color: Theme.inkSoft }
        PushButton {
            anchors.horizontalCenter: parent.horizontalCenter
            opacity: mover.isPlaying ? 0 : 1
            enabled: !mover.isPlaying
            icon: "play"
            text: "开始"
            onClicked: mover.play()
        }
    }
}
