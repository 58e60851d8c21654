import QtQuick
import Engine
import Live

// Above the pictures: whose class it is, its likes, the follow button and the way out.
Item {
    id: root
    required property LliveBroadcasting room
    readonly property bool hosts: room.view === LliveBroadcasting.Anchor
    signal anchorChosen()

    LiveUser { id: anchor; userId: root.room.anchorId }

    PressArea {
        objectName: "roomAnchor"
        anchors { left: parent.left; right: follow.visible ? follow.left : exit.left; rightMargin: Theme.smallGap
                  verticalCenter: parent.verticalCenter }
        height: Theme.touch
        radius: height / 2
        tint: Stage.glass
        onClicked: root.anchorChosen()

        RoundPicture {
            id: head
            anchors.verticalCenter: parent.verticalCenter
            size: Math.round(120 * Design.u)
            address: anchor.avatar
        }
        Column {
            anchors { left: head.right; leftMargin: Math.round(26 * Design.u); right: parent.right; verticalCenter: parent.verticalCenter }
            Label {
                width: parent.width
                text: root.room.title || anchor.nickname
                strong: true
                color: Stage.ink
            }
            Row {
                id: facts
                width: parent.width
                spacing: Math.round(24 * Design.u)
                Label {
                    width: Math.min(Math.ceil(implicitWidth), facts.width - likes.width - facts.spacing)
                    visible: root.room.title !== "" && text !== ""
                    text: anchor.nickname
                    font.pixelSize: Theme.tiny
                    color: Stage.name
                }
                Label { id: likes; text: root.room.likes + "点赞"; font.pixelSize: Theme.tiny; color: Stage.inkSoft }
            }
        }
    }
    PushButton {
        id: follow
        anchors { right: exit.left; rightMargin: Math.round(24 * Design.u); verticalCenter: parent.verticalCenter }
        visible: !root.hosts && !root.room.followed
        small: true
        text: "关注"
        onClicked: root.room.OnAttentionClick()
    }
    IconButton {
        id: exit
        anchors { right: parent.right; verticalCenter: parent.verticalCenter }
        width: Math.round(100 * Design.u)
        height: width
        reach: (Theme.touch - width) / 2
        size: Math.round(52 * Design.u)
        icon: root.hosts ? "power" : "x"
        hint: "退出直播间"
        filled: true
        ground: Stage.glass
        color: Stage.ink
        onClicked: root.room.OnQuitClick()
    }
}
