import QtQuick
import Engine
import Shell
import Account

// The Me tab: who is signed in, and what ends that.
Page {
    id: root
    readonly property bool wide: width > height

    pianoButton: false

    PageTitle { id: title; text: "我的" }
    Column {
        id: mine
        anchors { top: title.bottom; topMargin: Theme.gap }
        x: Theme.pagePadding
        width: root.wide ? Math.round(0.42 * parent.width) : parent.width - 2 * x
        spacing: Theme.gap

        Card {
            width: parent.width
            Row {
                width: parent.width
                spacing: Theme.gap
                RoundPicture {
                    id: head
                    size: 180 * Design.u
                    address: CurrentUser.head
                }
                Column {
                    anchors.verticalCenter: parent.verticalCenter
                    width: parent.width - head.width - parent.spacing
                    spacing: 6 * Design.u
                    Label {
                        width: parent.width
                        text: CurrentUser.name || CurrentUser.telephone || "未登录"
                        font.pixelSize: Theme.heading
                        strong: true
                    }
                    Label {
                        visible: CurrentUser.name !== "" && text !== ""
                        width: parent.width
                        text: CurrentUser.telephone
                        color: Theme.inkSoft
                    }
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
        x: root.wide ? mine.x + mine.width : 0
        y: root.wide ? mine.y - Theme.gap : mine.y + mine.height
        width: parent.width - x
        height: parent.height - y
        ComingPage { text: "个人资料、练习记录和设置，\n会放在这里。"; lit: 6; below: Theme.pagePadding }
    }

    ClearCacheBox { id: cache; onCleared: EditorPages.IntentShow("缓存已清理", 2) }
    DeleteAccountBox { id: account }
    LogOutBox { id: logOut }
}
