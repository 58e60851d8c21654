import QtQuick
import Engine
import Teaching

// Under the title of a group chat: its practice room, or for the owner the way to set one up. Else it takes no room.
Item {
    id: root
    readonly property var heading: script.heading
    readonly property bool inSight: visible && Device.inSight

    width: parent.width
    height: strip.visible ? strip.height : 0
    onInSightChanged: if (inSight) script.shownAgain()

    RoomNotice { id: script }

    Rectangle {
        id: strip
        visible: script.hasRoom || script.owner && script.lacksRoom
        width: parent.width
        height: Math.round((script.hasRoom ? 176 : 140) * Theme.handUnit)
        color: script.open ? Theme.accentSoft : Theme.card

        Icon {
            id: sign
            x: Theme.pagePadding
            anchors.verticalCenter: parent.verticalCenter
            name: "piano"
            color: script.open ? Theme.accent : Theme.inkSoft
        }
        Column {
            anchors { left: sign.right; right: buttons.left; margins: Theme.gap; verticalCenter: parent.verticalCenter }
            Label {
                width: parent.width
                text: root.heading.title ?? "每天定时一起练琴"
                strong: script.hasRoom
                color: script.hasRoom ? Theme.ink : Theme.inkSoft
                font.pixelSize: script.hasRoom ? 44 * Theme.handUnit : Theme.small
                elide: Text.ElideMiddle
            }
            Label { visible: script.hasRoom; text: root.heading.window ?? ""; color: Theme.inkSoft; font.pixelSize: Theme.small }
        }
        Row {
            id: buttons
            anchors { right: parent.right; rightMargin: Theme.pagePadding; verticalCenter: parent.verticalCenter }
            IconButton {
                visible: script.owner && script.hasRoom
                anchors.verticalCenter: parent.verticalCenter
                icon: "settings-2"
                hint: "设置练习房"
                color: Theme.inkSoft
                onClicked: script.CreateRoomClick()
            }
            PushButton {
                anchors.verticalCenter: parent.verticalCenter
                small: true
                kind: script.open ? "accent" : "plain"
                busy: script.entering
                text: !script.hasRoom ? "建立练习房" : script.inSession ? "回到房间" : "进入房间"
                onClicked: script.hasRoom ? script.RoomEnterClick() : script.CreateRoomClick()
            }
        }
        Rectangle { anchors.bottom: parent.bottom; width: parent.width; height: Theme.hairline; color: Theme.line }
    }
}
