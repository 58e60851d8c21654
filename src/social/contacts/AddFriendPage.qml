import QtQuick
import Engine
import Social

// The ways to find somebody: by id, by scanning, or by showing one's own code.
Page {
    id: page

    FriendFinder { id: script; onFinished: page.close() }
    PageHeader { id: header; title: "添加好友"; onBack: page.close() }
    Column {
        x: Theme.pagePadding
        y: header.height + Theme.pagePadding
        width: parent.width - 2 * x
        spacing: Theme.pagePadding

        InputField {
            width: parent.width
            kind: "code"
            icon: "search"
            placeholder: "输入对方的ID"
            maximumLength: 20
            text: script.IdInputBox
            onEdited: script.IdInputBox = text
            onSubmitted: script.bntFindFrend()
            PushButton { small: true; text: "查找"; busy: script.busy; onClicked: script.bntFindFrend() }
        }
        Card {
            width: parent.width
            padding: 0
            Column {
                width: parent.width
                ListRow {
                    width: parent.width
                    inset: Theme.gap
                    icon: "scan-line"
                    title: "扫一扫"
                    note: "扫描对方的二维码名片"
                    chevron: true
                    onClicked: Pages.open("QRcode")
                }
                ListRow {
                    width: parent.width
                    inset: Theme.gap
                    icon: "qr-code"
                    title: "我的二维码"
                    note: "我的ID " + script.ownId
                    chevron: true
                    line: false
                    onClicked: Pages.open("erweima")
                }
            }
        }
    }
}
