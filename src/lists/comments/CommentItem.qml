import QtQuick
import Engine
import Lists

// One comment of a DataSoureComment list: who wrote it, what, when, and the user's like. Give it a width.
PressArea {
    id: root
    required property var model
    required property DataSoureComment comments
    readonly property bool liked: model.Like > 0
    readonly property real commentId: model.Id
    property bool unfolded: false

    subject: commentId
    height: Math.max(avatar.height, words.height) + 2 * Theme.gap
    onCommentIdChanged: unfolded = false // the row now shows another one
    onLongPressed: comments.OnPosterClick(model.Id)

    RoundPicture {
        id: avatar
        x: Theme.pagePadding
        y: Theme.gap
        size: Math.round(108 * Design.u)
        address: root.model.HeaderImg ?? ""
        PressArea {
            objectName: "commentAvatar"
            anchors.fill: parent
            radius: width / 2
            reach: (Theme.touch - width) / 2
            subject: root.commentId
            onClicked: root.comments.OnClickAvatar(root.model.UserId)
        }
    }
    Column {
        id: words
        anchors { left: avatar.right; leftMargin: Theme.gap; right: like.left; top: avatar.top }
        spacing: Math.round(Theme.smallGap / 2)
        Label {
            width: words.width
            text: root.model.NickName ?? ""
            color: Theme.inkSoft
            font.pixelSize: Theme.small
        }
        EmojiText {
            id: content
            width: words.width
            text: SystemUtil.IsInvaild(root.model.Content ?? "")
            maximumLineCount: root.unfolded ? 200 : 6
        }
        PushButton {
            visible: content.truncated || root.unfolded
            x: -side
            kind: "quiet"
            small: true
            text: root.unfolded ? "收起" : "展开"
            onClicked: root.unfolded = !root.unfolded
        }
        Label {
            text: root.comments.dateText(root.model.CreateTime)
            color: Theme.inkFaint
            font.pixelSize: Theme.tiny
        }
    }
    IconButton {
        id: like
        x: root.width - width - Theme.pagePadding + (width - size) / 2
        size: Math.round(56 * Design.u)
        icon: "heart"
        hint: root.liked ? "取消点赞" : "点赞"
        color: root.liked ? Theme.accent : Theme.inkFaint
        subject: root.commentId
        onClicked: root.comments.OnGiveAlikeClick(root.model.Id)
        Label {
            anchors { horizontalCenter: parent.horizontalCenter; top: parent.verticalCenter; topMargin: like.size / 2 }
            text: root.liked ? "1" : "0"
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
