pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Lists
import Older

Page {
    id: page

    CeatComment { id: script }

    PageHeader { id: header; title: "评论"; onBack: page.close() }
    PagedRows {
        anchors { top: header.bottom; bottom: bar.top; bottomMargin: Theme.gap }
        width: parent.width
        clip: true
        source: script.comments
        emptyText: "还没有评论"
        emptyIcon: "message-circle"
        delegate: CommentRow {
            id: row
            required property var model
            width: ListView.view.width
            comment: comment
            onLikeTapped: comment.OnComLiveClick()
            CreatPrefab { id: comment; record: row.model.record }
            PushButton {
                small: true
                kind: "quiet"
                text: "回复"
                onClicked: {
                    input.text = ""
                    input.placeholder = "回复 " + row.shown.nickname
                }
            }
            PushButton { small: true; kind: "quiet"; text: "查看回复"; onClicked: comment.ReplyClick() }
            PushButton { small: true; kind: "quiet"; text: "删除"; onClicked: comment.OnRemoveCommClick() }
        }
    }
    Row {
        id: bar
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: Theme.gap }
        anchors.bottomMargin: Theme.gap + SoftKeyboard.overlap(page, page.height)
        spacing: Theme.smallGap
        InputField { id: input; width: parent.width - post.width - parent.spacing; placeholder: "说点什么…" }
        PushButton { id: post; anchors.verticalCenter: input.verticalCenter; enabled: false; text: "发送" }
    }
}
