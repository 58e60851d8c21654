import QtQuick
import Engine
import Social

Page {
    id: page
    property alias profile: script.profile
    readonly property bool isFriend: script.relation === FrendAttribute.Friend

    FrendAttribute { id: script; onFinished: page.close(); onRemarkSaved: remarkBox.close() }
    PageHeader { id: header; title: "详细资料"; onBack: page.close() }
    Column {
        visible: script.relation !== FrendAttribute.Nobody
        x: Theme.pagePadding
        y: header.height + Theme.bigGap
        width: parent.width - 2 * x
        spacing: Theme.gap

        Row {
            id: who
            width: parent.width
            spacing: Theme.pagePadding
            bottomPadding: Theme.gap
            RoundPicture { id: portrait; size: 240 * Design.u; ground: Theme.accentSoft; address: script.face }
            Column {
                anchors.verticalCenter: portrait.verticalCenter
                width: who.width - portrait.width - who.spacing
                Label { width: parent.width; text: script.remark || script.nickname; font.pixelSize: Theme.heading; strong: true }
                Label {
                    visible: script.remark !== ""
                    width: parent.width
                    text: "昵称 " + script.nickname
                    color: Theme.inkSoft
                    font.pixelSize: Theme.small
                }
                Label { text: "ID " + script.userId; color: Theme.inkSoft; font.pixelSize: Theme.small }
            }
        }
        Card {
            visible: page.isFriend
            width: parent.width
            padding: 0
            ListRow {
                width: parent.width
                inset: Theme.gap
                title: "备注"
                detail: script.remark || "未设置"
                chevron: true
                line: false
                onClicked: {
                    remark.text = script.remark
                    remarkBox.open()
                    remark.begin()
                }
            }
        }
        Item { width: 1; height: 1 }
        PushButton {
            visible: page.isFriend
            width: parent.width
            icon: "message-circle"
            text: "发消息"
            onClicked: script.statrChatClick()
        }
        PushButton {
            visible: page.isFriend
            width: parent.width
            kind: "danger"
            text: "删除好友"
            busy: script.busy && !remarkBox.isOpen
            onClicked: deleteBox.open()
        }
        PushButton {
            visible: script.relation === FrendAttribute.Stranger
            width: parent.width
            icon: "user-round-plus"
            text: "加为好友"
            onClicked: Pages.open("FriendRequest", { userId: script.userId, nickname: script.nickname, face: script.face })
        }
    }
    StateView { state: script.relation === FrendAttribute.Nobody ? "empty" : "ready"; emptyIcon: "user-round"; emptyText: "查找不到该用户" }

    PromptBox {
        id: remarkBox
        title: "设置备注"
        accept: "保存"
        refuse: "取消"
        stays: true
        busy: script.busy
        onAccepted: script.ChangeFrendInfo(remark.text)
        onRefused: close()
        InputField {
            id: remark
            width: parent.width
            placeholder: "不填则显示昵称"
            maximumLength: 16
            onSubmitted: script.ChangeFrendInfo(text)
        }
    }
    PromptBox {
        id: deleteBox
        text: "删除“" + (script.remark || script.nickname) + "”后，\n你们将不再是好友。"
        accept: "删除"
        refuse: "取消"
        kind: "danger"
        onAccepted: script.btnDeleteFriend()
    }
}
