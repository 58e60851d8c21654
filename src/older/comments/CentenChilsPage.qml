import QtQuick
import Engine
import Older

Page {
    id: page

    CentenChils { id: script }

    PageHeader { id: header; title: "作品"; onBack: page.close() }
    ListRow {
        anchors.top: header.bottom
        width: parent.width
        picture: script.cover
        title: script.title === "" ? "还没有选择作品" : script.title
        PushButton {
            objectName: "like"
            small: true
            kind: script.liked ? "accent" : "plain"
            icon: "heart"
            text: script.likes
            onClicked: script.OnLiveClick()
        }
        PushButton {
            objectName: "comments"
            small: true
            kind: "plain"
            icon: "message-circle"
            text: script.comments
            onClicked: script.OnCommentClick()
        }
    }
}
