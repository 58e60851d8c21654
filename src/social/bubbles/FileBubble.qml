import QtQuick
import Engine
import Social

// A file with its name and size. One that is a shared work can be tapped.
BubbleGround {
    id: root
    required property OneMessgeAttribute message
    required property real room
    readonly property bool work: message.kind === OneMessgeAttribute.SharedWork

    objectName: work ? "workBubble" : "fileBubble"
    width: Math.round(Math.min(720 * Design.u, room))
    height: (work ? listen.y + listen.height : plate.y + plate.height) + plate.y

    Rectangle {
        id: plate
        x: Math.round(32 * Design.u)
        y: x
        width: Math.round(140 * Design.u)
        height: width
        radius: Theme.smallRadius
        color: root.work ? Theme.accentSoft : Theme.paperDeep
        Icon {
            anchors.centerIn: parent
            name: root.work ? "music" : "file"
            color: root.work ? Theme.accent : Theme.inkSoft
        }
    }
    Label {
        id: title
        anchors { left: plate.right; right: parent.right; leftMargin: plate.x; rightMargin: plate.x; top: plate.top }
        text: !root.work ? root.message.fileName : root.message.workTitle || "钢琴作品"
        elide: root.work ? Text.ElideRight : Text.ElideMiddle
        strong: root.work
    }
    Label {
        anchors { left: title.left; right: title.right; bottom: plate.bottom }
        text: root.work ? root.message.fileName + " · " + root.message.fileSize : root.message.fileSize
        elide: Text.ElideMiddle
        color: Theme.inkFaint
        font.pixelSize: Theme.tiny
    }
    Row {
        id: listen
        x: plate.x
        y: plate.y + plate.height + Theme.smallGap
        visible: root.work
        spacing: Theme.smallGap
        Icon { anchors.verticalCenter: parent.verticalCenter; name: "headphones"; size: 44 * Design.u; color: Theme.accent }
        Label { text: "点一下，用钢琴听"; color: Theme.accent; font.pixelSize: Theme.small }
    }
    PressArea {
        anchors.fill: parent
        visible: root.work
        radius: root.radius
        onClicked: root.message.Onclick()
    }
}
