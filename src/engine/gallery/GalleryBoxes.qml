import QtQuick
import Engine

// What opens over a page.
GallerySection {
    id: root
    title: "弹出"
    Grid {
        id: openers
        width: parent.width
        columns: 2
        spacing: Theme.gap
        readonly property real share: (width - spacing) / 2
        PushButton { width: openers.share; kind: "plain"; text: "询问"; onClicked: ask.open() }
        PushButton { width: openers.share; kind: "plain"; text: "告知"; onClicked: tell.open() }
        PushButton { width: openers.share; kind: "plain"; text: "选项"; onClicked: pick.open() }
        PushButton { width: openers.share; kind: "plain"; text: "新页面"; onClicked: sheet.open() }
        PushButton { width: openers.share; kind: "plain"; text: "面板"; onClicked: panel.open() }
    }

    PromptBox { id: ask; parent: root.scene; title: "删除作品"; text: "删除后不能恢复，确定要删除吗？"; accept: "删除"; refuse: "取消"; kind: "danger" }
    PromptBox { id: tell; parent: root.scene; text: "钢琴已断开，请检查蓝牙后重新连接。"; accept: "知道了" }
    ChoiceSheet { id: pick; parent: root.scene; title: "更换头像"; choices: ["拍照", "从相册选择", "使用默认头像"]; current: 1; onChosen: index => root.notice.show(choices[index]) }
    BottomPanel {
        id: panel
        parent: root.scene
        title: "练习设置"
        closeText: "完成"
        ListRow { width: parent.width; inset: 0; title: "节拍器"; line: false; Toggle {} }
    }
    Sheet {
        id: sheet
        parent: root.scene
        PageHeader { id: top; title: "新页面"; onBack: sheet.close() }
        Item {
            anchors { left: parent.left; right: parent.right; top: top.bottom; bottom: parent.bottom }
            StateView { state: "empty"; emptyText: "这里还什么都没有"; emptyButton: "返回"; onRetry: sheet.close() }
        }
        BackHandler { enabled: sheet.isOpen; onBack: sheet.close() }
    }
}
