pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Lists
import Teaching

// A teacher's pupils, with the days that are left of their subscriptions.
Page {
    id: root

    SubscribedStudents { id: script }
    PageHeader { id: header; title: "学员管理"; onBack: root.close() }
    PagedRows {
        anchors { fill: parent; topMargin: header.height }
        clip: true
        source: script.students
        tips: PullTips { pullUp: false }
        emptyIcon: "users-round"
        emptyText: "还没有学员"
        delegate: ListRow {
            required property var model
            width: ListView.view.width
            person: true
            picture: model.HeaderImg
            title: model.NickName
            note: Qt.formatDate(model.Expires, "yyyy/M/d") + " 到期"
            detail: script.EndTime(model.Expires)
        }
    }
}
