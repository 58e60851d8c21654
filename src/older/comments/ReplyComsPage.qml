pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Lists
import Older

Page {
    id: page
    property alias ofSong: script.ofSong

    ReplyComs { id: script }

    PageHeader { id: header; title: "回复 " + script.replies.count; onBack: page.close() }
    Rectangle { anchors.fill: head; visible: head.visible; color: Theme.card }
    CommentRow {
        id: head
        anchors.top: header.bottom
        width: parent.width
        visible: shown.nickname !== ""
        comment: script
        onLikeTapped: script.OnGiveAlikeClick()
    }
    PagedRows {
        anchors { top: head.visible ? head.bottom : header.bottom; bottom: parent.bottom }
        width: parent.width
        clip: true
        source: script.replies
        emptyText: "还没有回复"
        emptyIcon: "message-circle"
        delegate: CommentRow {
            id: row
            required property var model
            width: ListView.view.width
            comment: reply
            onLikeTapped: reply.OnGiveLiveClick()
            ComToCom { id: reply; sheet: script.sheet; record: row.model.record }
            PushButton { small: true; kind: "quiet"; text: "删除"; onClicked: reply.OnRemoveClick() }
        }
    }
}
