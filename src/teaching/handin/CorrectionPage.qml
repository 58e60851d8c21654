import QtQuick
import Engine
import Teaching

// The hand-ins of one homework, with the comment panel below them while one is selected.
Page {
    id: root
    property alias homeWorkId: works.homeWorkId
    property string title: "作业批改"

    StudentWorks { id: works }
    BackHandler { enabled: panel.visible; onBack: works.OnCorrentReturnClick() }
    PageHeader { id: header; title: root.title; onBack: works.OnReturnClick() }
    PullStudentWork {
        anchors { fill: parent; topMargin: header.height; bottomMargin: panel.visible ? panel.height : 0 }
        script: works
    }
    CommentPanel {
        id: panel
        anchors.bottom: parent.bottom
        width: root.width
        visible: works.selectedId !== 0
        script: works
    }
}
