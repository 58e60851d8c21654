pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Lists
import Teaching

// A teacher's pupils, with the days that are left of their subscriptions.
Page {
    id: root

    SubscribedStudents { id: script }
    PageHeader { id: header; title: "学员管理"; onBack: script.OnCloseStudentManger() }
    PagedRows {
        anchors { fill: parent; topMargin: header.height }
        clip: true
        source: script.students
        tips: PullTips { pullUp: false }
        emptyIcon: "users-round"
        emptyText: "还没有学员"
        delegate: StudentPrefabs { width: ListView.view.width; list: script }
    }
}
