pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Lists

// All comments of a song or a work, and the bar in which to write one.
Sheet {
    id: root
    required property Criticism script
    readonly property DataSoureComment comments: script.comments
    property string emptyText

    Connections {
        target: root.script
        function onPosted() {
            bar.end()
            list.keepsEnd = !root.comments.postsOnTop
            list.keepsEnd ? list.positionViewAtEnd() : list.positionViewAtBeginning()
        }
    }
    BackHandler { enabled: root.isOpen; onBack: root.close() }
    onIsOpenChanged: if (isOpen) list.keepsEnd = false; else bar.end()

    PageHeader {
        id: header
        title: root.comments.title
        onBack: root.close()
    }
    PagedRows {
        id: list
        property bool keepsEnd: false // on the comment just posted, while the keyboard goes and its row finds its height
        anchors { top: header.bottom; left: parent.left; right: parent.right; bottom: bar.top }
        clip: true
        source: root.visible ? root.comments.all : null // no rows are made for a closed sheet
        emptyText: root.emptyText
        emptyIcon: "message-circle"
        onContentHeightChanged: if (keepsEnd) Qt.callLater(positionViewAtEnd)
        onMovementStarted: keepsEnd = false
        delegate: CommentItem {
            width: list.width
            comments: root.comments
        }
    }
    ComposeBar {
        id: bar
        text: root.script.draft
        busy: root.script.sending
        placeholder: root.script.takesSpaces ? "说点什么…" : "说点什么（不能有空格）"
        onEdited: root.script.draft = text
        onSubmitted: text => {
            root.script.draft = text
            root.script.OnSubmitClick()
        }
    }
}
