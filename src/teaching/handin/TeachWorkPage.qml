pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Lists
import Teaching

// A teacher's homework: uncorrected, corrected, and all of it.
Page {
    id: root

    TeachWork { id: script }
    PageHeader { id: header; title: "作业批改"; onBack: root.close() }
    SegmentBar {
        id: tabs
        x: Theme.pagePadding
        y: header.height
        width: root.width - 2 * x
        choices: ["未批改", "已批改", "历史记录"]
        onChosen: index => script.tab = TeachWork.Uncorrected + index
    }
    PagedRows {
        anchors { fill: parent; topMargin: tabs.y + tabs.height + Theme.smallGap }
        clip: true
        source: script.homework
        tips: PullTips { pullUp: false }
        emptyIcon: "clipboard-check"
        emptyText: ["没有待批改的作业", "还没有批改完的作业", "还没有学生提交作业"][tabs.currentIndex]
        delegate: NoCorrent {
            required property int index
            width: ListView.view.width
            subject: model.HomeWorkID
            onClicked: script.WorkChild(index)
        }
    }
}
