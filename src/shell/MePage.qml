import QtQuick
import Engine
import Screens

// The Me tab: who is signed in, and what ends that.
Rectangle {
    id: root
    property MusicSelect home
    property Item screen: root // what the boxes cover
    signal say(string text)

    anchors.fill: parent
    color: Theme.paper

    PageTitle { id: title; text: "我的" }
    Column {
        id: top
        anchors { top: title.bottom; topMargin: Theme.bigGap }
        x: Theme.pagePadding
        width: parent.width - 2 * x
        spacing: Theme.bigGap

        Row {
            width: parent.width
            spacing: Theme.gap
            RoundPicture {
                id: head
                size: 200 * Design.u
                address: root.home.userHead
            }
            Column {
                anchors.verticalCenter: parent.verticalCenter
                width: parent.width - head.width - parent.spacing
                spacing: 6 * Design.u
                Label {
                    width: parent.width
                    text: root.home.userName || root.home.userTelephone || "未登录"
                    font.pixelSize: Theme.heading
                    strong: true
                }
                Label {
                    visible: text !== ""
                    width: parent.width
                    text: root.home.userTelephone
                    color: Theme.inkSoft
                }
            }
        }
        Card {
            width: parent.width
            padding: 0
            Column {
                width: parent.width
                ListRow { width: parent.width; inset: Theme.gap; icon: "brush-cleaning"; title: "清理缓存"; chevron: true; onClicked: cache.open() }
                ListRow { width: parent.width; inset: Theme.gap; icon: "user-round-x"; title: "注销账号"; chevron: true; onClicked: account.open() }
                ListRow { width: parent.width; inset: Theme.gap; icon: "log-out"; title: "退出登录"; chevron: true; line: false; onClicked: logOut.open() }
            }
        }
    }
    Item {
        anchors { left: parent.left; right: parent.right; top: top.bottom; bottom: parent.bottom }
        ComingPage { text: "个人资料、练习记录和设置，\n会放在这里。" }
    }

    ClearCacheBox { id: cache; parent: root.screen; onCleared: root.say("缓存已清理") }
    DeleteAccountBox { id: account; parent: root.screen }
    LogOutBox { id: logOut; parent: root.screen }
}
