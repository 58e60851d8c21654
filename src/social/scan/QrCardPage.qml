import QtQuick
import Engine
import Media
import Social

Page {
    id: page
    property alias userId: script.userId
    property alias nickname: script.nickname
    property alias avatar: script.avatar

    QRCodeDraw { id: script }
    PageHeader { title: script.own ? "我的二维码" : "二维码名片"; onBack: page.close() }
    Column {
        anchors { centerIn: parent; verticalCenterOffset: -Theme.gap }
        width: Math.min(parent.width - 4 * Theme.pagePadding, 1000 * Design.u)
        spacing: Theme.bigGap

        Card {
            width: parent.width
            padding: Theme.bigGap
            FriendCard { width: parent.width; userId: script.userId; nickname: script.nickname; avatar: script.avatar }
        }
        Row {
            id: buttons
            readonly property real share: (parent.width - spacing) / 2
            spacing: Theme.gap
            PushButton { width: buttons.share; kind: "plain"; icon: "scan-line"; text: "扫一扫"; onClicked: script.OnSao() }
            PushButton {
                width: buttons.share
                icon: "download"
                text: "保存图片"
                busy: script.saving
                onClicked: script.Click_Button_SaveQRCode()
            }
        }
    }
}
