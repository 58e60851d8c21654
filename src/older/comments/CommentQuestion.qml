import QtQuick
import Engine
import Older

Page {
    id: page
    property alias sheet: script.sheet
    property alias commentId: script.commentId

    EditoIntance { id: script }
    PromptBox {
        isOpen: page.isOpen
        busy: script.deleting
        stays: true
        text: "确定要删除该评论？"
        accept: "删除"
        refuse: "取消"
        kind: "danger"
        onAccepted: script.OnSureClick()
        onRefused: script.WarnPageHide()
    }
}
