import QtQuick
import Engine
import Lists

// Asks before a comment is deleted, and stays until the server has answered.
Page {
    id: page

    CommentRemove { id: script }
    PromptBox {
        isOpen: page.isOpen
        busy: script.deleting
        stays: true
        text: "确定要删除该评论？"
        accept: "删除"
        refuse: "取消"
        kind: "danger"
        onAccepted: script.OnSureClick()
        onRefused: script.OnRefuseClick()
    }
}
