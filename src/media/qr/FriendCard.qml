import QtQuick
import Engine
import Media

// A user's card: who it is, and the QR code by which others add this user as a friend. Give it a width.
Column {
    id: root
    property string userId // in decimal
    property string nickname
    property string avatar
    property real codeSize: width

    spacing: Theme.gap

    Row {
        anchors.horizontalCenter: parent.horizontalCenter
        width: code.width
        spacing: Theme.gap
        RoundPicture { id: picture; ground: Theme.accentSoft; address: root.avatar }
        Column {
            id: names
            anchors.verticalCenter: parent.verticalCenter
            width: code.width - picture.width - Theme.gap
            Label { width: names.width; text: root.nickname; strong: true; maximumLineCount: 1 }
            Label { text: "ID " + root.userId; color: Theme.inkFaint; font.pixelSize: Theme.small }
        }
    }
    Rectangle {
        id: code
        anchors.horizontalCenter: parent.horizontalCenter
        width: Math.round(Math.min(root.codeSize, root.width))
        height: width
        radius: Theme.radius
        color: "white"
        border { color: Theme.line; width: Theme.hairline }
        QrPicture {
            anchors { fill: parent; margins: Theme.smallGap }
            text: root.userId === "" ? "" : "AddFriend:" + root.userId
        }
    }
    Label {
        anchors.horizontalCenter: parent.horizontalCenter
        text: "扫一扫，添加好友"
        color: Theme.inkFaint
        font.pixelSize: Theme.small
    }
}
