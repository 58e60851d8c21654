pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Lists
import Teaching

// The applications that wait for a teacher's answer.
Page {
    id: root

    StudentApplications { id: script }
    PageHeader { id: header; title: "订阅申请"; onBack: script.OnCloesSubscribeMess() }
    PagedRows {
        anchors { fill: parent; topMargin: header.height }
        clip: true
        source: script.applications
        tips: PullTips { pullUp: false }
        emptyIcon: "inbox"
        emptyText: "没有待处理的申请"
        delegate: ApplyPrefab { width: ListView.view.width; list: script }
    }
}
