pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Lists
import Social
import Teaching

Page {
    id: page

    RoomGroups { id: script }

    PageHeader { id: header; title: "为哪个群设置练习房"; onBack: page.close() }
    PagedRows {
        anchors { top: header.bottom; bottom: parent.bottom }
        width: parent.width
        source: script.groups
        emptyText: "你还没有自己的群聊，请先在消息页创建一个"
        emptyIcon: "users"
        delegate: ListRow {
            required property var model
            width: ListView.view.width
            person: true
            picture: model.face
            title: model.name || Groups.nameOf(model.id)
            detail: model.memberCount + "人"
            chevron: true
            onClicked: script.choose(model.id)
        }
    }
}
