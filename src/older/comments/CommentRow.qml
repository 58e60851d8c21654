import QtQuick
import Engine
import Older

// A comment of the older pages with its like. Children are its other buttons.
Item {
    id: root
    required property OlderComment comment
    readonly property var shown: comment.shown
    default property alias actions: buttons.data
    signal likeTapped()

    height: words.y + Math.max(avatar.height, words.height) + Theme.gap

    RoundPicture {
        id: avatar
        x: Theme.pagePadding
        y: Theme.gap
        size: 108 * Design.u
        address: root.shown.avatar
    }
    Column {
        id: words
        anchors { left: avatar.right; leftMargin: Theme.gap; right: like.left; top: avatar.top }
        Label { width: parent.width; text: root.shown.nickname; color: Theme.inkSoft; font.pixelSize: Theme.small }
        Label { width: parent.width; text: root.shown.content; wrapMode: Text.Wrap }
        Label { width: parent.width; text: root.shown.time; color: Theme.inkFaint; font.pixelSize: Theme.tiny }
        Row { id: buttons; x: -24 * Design.u } // a quiet button's text begins so far inside it
    }
    IconButton {
        id: like
        anchors { right: parent.right; rightMargin: Theme.smallGap }
        icon: root.shown.canBeLiked ? "heart" : ""
        hint: root.shown.liked ? "取消点赞" : "点赞"
        color: root.shown.liked ? Theme.accent : Theme.inkFaint
        onClicked: root.likeTapped()
        Label {
            anchors { horizontalCenter: parent.horizontalCenter; top: parent.verticalCenter; topMargin: like.size / 2 }
            text: root.shown.likes
            color: like.color
            font.pixelSize: Theme.tiny
        }
    }
    Rectangle {
        anchors { left: words.left; right: parent.right; rightMargin: Theme.pagePadding; bottom: parent.bottom }
        height: Theme.hairline
        color: Theme.line
    }
}
