import QtQuick
import Engine
import Works

// The menu and the question that delete a comment. A row's long press calls open(commentId).
Item {
    id: root
    required property DataSoureComment comments

    function open(commentId) {
        menu.commentId = commentId
        menu.open()
    }

    CommentRemove { id: script; comments: root.comments }
    ChoiceSheet {
        id: menu
        property var commentId: 0
        choices: ["删除评论"]
        onChosen: script.OnRemoveCommClick(commentId)
    }
    PromptBox {
        isOpen: script.step !== CommentRemove.Idle
        busy: script.step === CommentRemove.Deleting
        stays: true
        text: "确定要删除该评论？"
        accept: "删除"
        refuse: "取消"
        kind: "danger"
        onAccepted: script.OnSureClick()
        onRefused: script.OnRefuseClick()
    }
}
