pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Shell
import Social

Page {
    id: page

    GroupClick { id: script }
    PageHeader {
        id: header
        title: "群聊"
        onBack: page.close()
        IconButton { icon: "plus"; hint: "创建群聊"; onClicked: Pages.open("FriendPicker") }
    }
    ListView {
        id: list
        anchors { fill: parent; topMargin: header.height }
        clip: true
        model: script.rows
        Recycling { view: list }
        delegate: ListRow {
            required property string groupId
            required property string name
            required property string face
            required property int memberCount
            required property bool live
            width: list.width
            person: true
            picture: face
            title: name
            detail: live ? "直播" : memberCount + "人"
            onClicked: script.OnCilck(groupId)
        }
    }
    LoadView { anchors.topMargin: header.height; load: Groups.load; emptyIcon: "users-round"; emptyText: "还没有加入群聊" }
}
