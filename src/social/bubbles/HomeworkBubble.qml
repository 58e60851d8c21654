import QtQuick
import Engine
import Social

// A homework card: who set it, the song, what is asked, and the deadline.
BubbleGround {
    id: root
    required property OneMessgeAttribute message
    required property real room
    readonly property real side: Math.round(32 * Design.u)

    objectName: "homeworkBubble"
    width: Math.round(Math.min(720 * Design.u, room))
    height: Math.ceil(footer.y + footer.height)

    RoundPicture {
        id: teacher
        x: root.side
        y: root.side
        size: 68 * Design.u
        address: root.message.homework.teacherFace
    }
    Label {
        anchors { left: teacher.right; right: badge.left; margins: Theme.smallGap; verticalCenter: teacher.verticalCenter }
        text: root.message.homework.teacherName
        color: Theme.inkSoft
        font.pixelSize: Theme.small
    }
    Rectangle {
        id: badge
        anchors { right: parent.right; rightMargin: root.side; verticalCenter: teacher.verticalCenter }
        width: Math.round(116 * Design.u)
        height: Math.round(60 * Design.u)
        radius: height / 2
        color: Theme.accentSoft
        Label { anchors.centerIn: parent; text: "作业"; color: Theme.accent; font.pixelSize: Theme.tiny; strong: true }
    }
    Label {
        id: title
        x: root.side
        y: teacher.y + teacher.height + Theme.smallGap
        width: root.width - 2 * x
        text: root.message.homework.title
        wrapMode: Text.Wrap
        maximumLineCount: 2
        strong: true
    }
    Label {
        id: task
        x: root.side
        y: title.y + title.height
        width: Math.min(implicitWidth, title.width / 2)
        text: root.message.homework.task
        color: Theme.inkSoft
        font.pixelSize: Theme.small
    }
    Label {
        anchors { left: task.right; leftMargin: Theme.gap; right: title.right; top: task.top }
        text: root.message.homework.tempo
        color: Theme.inkSoft
        font.pixelSize: Theme.small
    }
    Item {
        id: footer
        x: root.side
        y: Math.round(task.y + task.height + Theme.smallGap)
        width: title.width
        height: Math.round(96 * Design.u)
        Rectangle { width: parent.width; height: Theme.hairline; color: Theme.line }
        Icon { id: calendar; anchors.verticalCenter: parent.verticalCenter; name: "calendar-clock"; size: 44 * Design.u; color: Theme.inkFaint }
        Label {
            anchors { left: calendar.right; right: onward.left; margins: Theme.smallGap; verticalCenter: parent.verticalCenter }
            text: root.message.homework.deadline || "未设截止日期"
            maximumLineCount: 1
            color: Theme.inkFaint
            font.pixelSize: Theme.tiny
        }
        Icon {
            id: onward
            anchors { right: parent.right; verticalCenter: parent.verticalCenter }
            name: "chevron-right"
            size: 48 * Design.u
            color: Theme.inkFaint
        }
    }
    PressArea {
        anchors.fill: parent
        radius: root.radius
        onClicked: root.message.Onclick()
    }
}
