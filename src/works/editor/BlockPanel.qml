import QtQuick
import Engine
import Works

// The selected block: its key, length and force, and for an inserted one the key picker.
Rectangle {
    id: root
    required property EditTools tools

    readonly property var key: tools.keyShow

    width: Math.round(1180 * Design.u)
    height: Math.min(header.height + column.height + 3 * Theme.smallGap, parent.height - 2 * anchors.topMargin)
    radius: Theme.radius
    color: Theme.card

    MouseArea { // the roll below gets nothing
        anchors.fill: parent
        onWheel: wheel => wheel.accepted = true
    }
    Item {
        id: header
        x: Theme.pagePadding
        y: Theme.smallGap
        width: parent.width - 2 * x
        height: Theme.touch
        Row {
            id: name
            anchors.verticalCenter: parent.verticalCenter
            Label {
                visible: root.key.sharp
                text: "♯"
                color: Theme.accent
            }
            Label {
                id: letter
                text: root.key.letter
                font.pixelSize: Theme.title
                color: Theme.accent
                strong: true
            }
            Label { // below a capital, above a small letter
                y: root.key.letter < "a" ? letter.height - height : 0
                text: root.key.octave
                font.pixelSize: Theme.small
                color: Theme.accent
            }
        }
        Label {
            anchors { left: name.right; leftMargin: Theme.gap; verticalCenter: parent.verticalCenter }
            text: root.key.number + " · " + root.tools.startText
            color: Theme.inkSoft
        }
        Row {
            anchors { right: parent.right; rightMargin: -Theme.gap }
            spacing: Theme.gap
            IconButton {
                icon: "trash-2"
                hint: "删除"
                color: Theme.bad
                onClicked: root.tools.DestroyNote()
            }
            IconButton {
                icon: "check"
                hint: "关闭"
                onClicked: root.tools.noteChengeDontShow()
            }
        }
    }
    Flickable { // a small phone has no room for all of it
        anchors { left: parent.left; right: parent.right; top: header.bottom; bottom: parent.bottom; topMargin: Theme.smallGap; bottomMargin: Theme.smallGap }
        contentHeight: column.height
        boundsBehavior: Flickable.StopAtBounds
        clip: true
        Column {
            id: column
            x: Theme.pagePadding
            width: parent.width - 2 * x
            spacing: Theme.smallGap

            BlockSlider {
                visible: !root.tools.isPedal
                width: parent.width
                name: "时长"
                to: 8
                stepSize: 0.01
                value: root.tools.lengthSeconds
                valueText: root.tools.lengthText
                onMoved: seconds => root.tools.diretiomChanger(seconds)
                onStepped: direction => root.tools.directionAdd(0.05 * direction)
            }
            BlockSlider {
                visible: !root.tools.isPedal
                width: parent.width
                name: "力度"
                to: 500
                stepSize: 1
                value: root.tools.force
                valueText: root.tools.force
                onMoved: force => root.tools.powerChanger(force)
                onStepped: direction => root.tools.powerAdd(5 * direction)
            }
            KeyPicker {
                visible: root.tools.toolState === EditTools.Insert
                width: parent.width
                tools: root.tools
            }
        }
    }
}
