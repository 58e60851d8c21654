import QtQuick
import Engine
import Lists
import Older

// An early list of teachers. It has no rows, and can only be pulled down.
Page {
    id: page

    DataTeacher { id: script }

    PageHeader { id: header; title: "老师"; onBack: page.close() }
    PagedRows {
        anchors { top: header.bottom; bottom: parent.bottom }
        width: parent.width
        source: script.teachers
        tips: PullTips { pullUp: false }
        delegate: TeacherHistoryPrefab { width: ListView.view.width }
    }
}
