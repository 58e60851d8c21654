import QtQuick
import Engine
import Works

// What can be done with one work. The question before a deletion stays until the deletion has ended.
Page {
    id: page
    property alias isDraft: script.isDraft
    onIsOpenChanged: {
        actions.isOpen = isOpen
        question.close()
    }

    CreatePulish { id: script }

    BottomPanel {
        id: actions
        title: script.title !== "" ? script.title : "未命名作品"
        closeText: "取消"
        onIsOpenChanged: if (!isOpen && page.isOpen) script.RefuseClick()
        component Action: ListRow { width: parent.width; inset: 0 }
        Action { visible: script.isDraft; icon: "send"; title: "发布到广场"; chevron: true; onClicked: script.PulishSquare() }
        Action {
            visible: !script.isDraft
            icon: "share-2"
            title: "发布到我的动态"
            line: script.canRemove
            onClicked: script.PublishMoments()
        }
        Action {
            visible: script.canRemove
            icon: "trash-2"
            title: script.isDraft ? "删除草稿" : "删除作品"
            color: Theme.bad
            line: false
            onClicked: question.open()
        }
    }
    PromptBox {
        id: question
        title: script.isDraft ? "删除这个草稿？" : "删除这个作品？"
        text: script.isDraft ? "演奏和视频都会被删除，无法恢复。" : "删除后，广场上也不再有这个作品。"
        accept: "删除"
        refuse: "取消"
        kind: "danger"
        stays: true
        busy: script.deleting
        onAccepted: script.RemoveCreate()
        onRefused: close()
    }
}
