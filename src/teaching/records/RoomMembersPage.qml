pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Lists
import Teaching

Page {
    id: page
    property var heading: ({})

    NowRoom { id: script }

    PageHeader { id: header; title: "练习的学生"; onBack: script.ReturnClick() }
    OpeningHeader { id: opening; anchors.top: header.bottom; width: parent.width; heading: script.session?.heading ?? page.heading }
    PagedRows {
        anchors { top: opening.bottom; bottom: parent.bottom }
        width: parent.width
        source: script.members
        tips: PullTips { pullUp: false }
        emptyText: "还没有用户练习哦~"
        emptyIcon: "users"
        delegate: ListRow {
            required property int index
            required property var model
            width: ListView.view.width
            person: true
            picture: model.HeaderThumImg || model.HeaderImg
            title: model.NickName
            detail: "练习记录"
            chevron: true
            subject: model.Id
            onClicked: script.OnPracticeClick(index)
        }
    }
}
