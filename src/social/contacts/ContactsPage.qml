import QtQuick
import Engine
import Social

// The address book: requests, groups, and the friends by letter.
Page {
    id: page

    FiledFriends { id: script; onFinished: page.close() }
    PageHeader {
        id: header
        title: "通讯录"
        onBack: page.close()
        IconButton { icon: "search"; hint: "搜索好友"; onClicked: Pages.open("Sousuo") }
        IconButton { icon: "user-round-plus"; hint: "添加好友"; onClicked: Pages.open("AddFriendUI") }
    }
    LetteredList {
        anchors { fill: parent; topMargin: header.height }
        source: script
        emptyText: "还没有好友，去添加一位吧"
        onTapped: userId => script.openCard(userId)

        ContactsEntry {
            icon: "user-round-plus"
            title: "新的朋友"
            count: Friends.freadApplayNoDealSun
            onClicked: Pages.open("FrendApplyListUI")
        }
        ContactsEntry { icon: "users-round"; title: "群聊"; onClicked: Pages.open("GroupListUI") }
    }
}
