pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Live

// The heads of those who came last, and how many are in the class.
Item {
    id: root
    property alias heads: repeater.model
    required property int onlineCount
    signal chosen(string userId, int role)

    height: Theme.touch

    Row {
        anchors.verticalCenter: parent.verticalCenter
        spacing: Theme.touch - Math.round(96 * Design.u)
        Repeater {
            id: repeater
            RoundPicture {
                id: head
                required property var model
                visible: model.index * Theme.touch + width <= online.x // as many as fit
                size: Math.round(96 * Design.u)
                address: model.faceUrl
                PressArea {
                    objectName: "member" + head.model.UserID
                    anchors.fill: parent
                    radius: width / 2
                    reach: (Theme.touch - width) / 2
                    subject: head.model.UserID
                    Accessible.role: Accessible.Button
                    Accessible.name: head.model.Nickname
                    onClicked: root.chosen(head.model.UserID, head.model.role)
                }
            }
        }
    }
    Label {
        anchors.verticalCenter: parent.verticalCenter
        width: online.x - Theme.smallGap
        visible: repeater.count === 0
        text: "同学们会出现在这里"
        font.pixelSize: Theme.tiny
        color: Stage.inkSoft
    }
    Row {
        id: online
        anchors { right: parent.right; verticalCenter: parent.verticalCenter }
        spacing: Math.round(12 * Design.u)
        Icon { anchors.verticalCenter: parent.verticalCenter; name: "users"; size: Theme.small; color: Stage.inkSoft }
        Label { text: root.onlineCount + "人在线"; font.pixelSize: Theme.tiny; color: Stage.inkSoft }
    }
    Rectangle { y: parent.height + Theme.smallGap - height; width: parent.width; height: Theme.hairline; color: Stage.glass }
}
