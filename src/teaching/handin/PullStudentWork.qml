pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Lists
import Teaching

// The hand-ins of the correction page. The selected one stays in sight when the comment panel takes its room.
PagedRows {
    id: root
    required property StudentWorks script
    property int tappedRow: 0

    function select(row: int) {
        tappedRow = row
        script.OnStateChange(row)
        showSelected()
    }
    function showSelected() {
        if (script.selectedId !== 0)
            positionViewAtIndex(tappedRow, ListView.Contain)
    }

    onHeightChanged: showSelected() // the panel finds its height only after it has been shown
    clip: true
    source: script.handIns
    tips: LoadMoreTips {}
    emptyIcon: "clipboard-check"
    emptyText: "还没有学生提交"
    delegate: StudentWorkPrefab {
        required property int index
        width: root.width
        selected: model.Id === root.script.selectedId
        onSelectAsked: root.select(index)
        onRunAsked: root.script.OnDetailPracticeClick(index)
    }
}
