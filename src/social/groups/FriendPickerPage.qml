import QtQuick
import Engine
import Social

Page {
    id: page
    property alias groupId: script.groupId
    readonly property bool inviting: groupId !== ""

    GroupAddmenberClick { id: script; onFinished: page.close() }
    PageHeader { id: header; title: page.inviting ? "选择联系人" : "创建群聊"; onBack: page.close() }
    LetteredList {
        anchors { fill: parent; topMargin: header.height; bottomMargin: bar.height }
        source: script
        choosing: true
        chosen: Array.from(script.chosen)
        emptyText: page.inviting && Friends.load.state === "ready" ? "你的好友都在群里了" : "还没有好友，先去添加吧"
        onTapped: userId => script.onclick(userId)
    }
    Rectangle {
        id: bar
        anchors.bottom: parent.bottom
        width: parent.width
        height: confirm.height + 2 * Theme.gap
        color: Theme.card

        Rectangle { width: parent.width; height: Theme.hairline; color: Theme.line }
        Label {
            x: Theme.pagePadding
            anchors.verticalCenter: parent.verticalCenter
            text: script.chosen.length > 0 ? "已选 " + script.chosen.length + " 人" : "请选择好友"
            color: Theme.inkSoft
        }
        PushButton {
            id: confirm
            anchors { right: parent.right; rightMargin: Theme.pagePadding; verticalCenter: parent.verticalCenter }
            text: page.inviting ? "完成" : "立即创建"
            enabled: script.chosen.length > 0
            busy: script.busy
            onClicked: script.CrateGroup()
        }
    }
}
