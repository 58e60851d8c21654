pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Account
import People
import Shell

// The account in use, the others that the device remembers, and the way to add one.
Page {
    id: page

    UserSwitching {
        id: script
        onFormStarted: telephone => form.start(telephone)
    }

    Flickable {
        anchors { left: parent.left; right: parent.right; top: header.bottom; bottom: parent.bottom }
        contentHeight: column.height + 2 * Theme.pagePadding
        clip: true
        Column {
            id: column
            y: Theme.pagePadding
            anchors.horizontalCenter: parent.horizontalCenter
            width: Math.min(parent.width - 2 * Theme.pagePadding, Theme.column)
            spacing: Theme.gap

            Card {
                width: parent.width
                padding: 0
                Column {
                    width: parent.width
                    SwitchID {
                        objectName: "CurrentID"
                        width: parent.width
                        current: true
                        picture: CurrentUser.head
                        title: CurrentUser.name
                        note: CurrentUser.telephone
                    }
                    Repeater {
                        model: script.others
                        SwitchID {
                            required property var model
                            width: column.width
                            picture: model.HeaderImg
                            title: model.NickName
                            note: model.Telephone
                            onClicked: script.OnSwitchID(model.Telephone)
                        }
                    }
                    ListRow {
                        visible: script.load.state === "failed"
                        width: parent.width
                        inset: Theme.gap
                        icon: "refresh-cw"
                        title: script.load.failure
                        onClicked: script.load.reload()
                    }
                    ListRow {
                        width: parent.width
                        inset: Theme.gap
                        icon: "user-round-plus"
                        title: "添加账号"
                        chevron: true
                        line: false
                        onClicked: script.OnAddButton()
                    }
                }
            }
            Label {
                width: parent.width
                leftPadding: Theme.gap
                rightPadding: Theme.gap
                text: script.currentIsForgettable ? "当前账号还没有添加到本机。把它也添加进来，切换后就能一键回来。"
                                                  : "每个账号的练习、收藏和作品分开保存。"
                color: Theme.inkSoft
                font.pixelSize: Theme.small
                wrapMode: Text.Wrap
            }
        }
    }
    PageHeader { id: header; title: "切换账号"; onBack: page.close() }

    AddAccountSheet { id: form; script: script }
    WaitBox { isOpen: script.zhezhao; text: "正在登录…" }
}
