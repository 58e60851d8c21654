pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Lists
import Teaching

// The user's published works with a video, and the drafts: one of them can be ticked.
Page {
    id: root

    SelectWorks { id: script }
    PageHeader {
        id: header
        title: "选择作品"
        onBack: script.OnReturn()
        PushButton { small: true; kind: "quiet"; text: "完成"; enabled: script.chosenId !== ""; onClicked: script.OnReturn() }
    }
    SegmentBar {
        id: tabs
        x: Theme.pagePadding
        y: header.height
        width: root.width - 2 * x
        choices: ["作品", "草稿"]
        currentIndex: script.tab
        onChosen: index => script.OnUpWorks(index)
    }
    Item {
        anchors { fill: parent; topMargin: tabs.y + tabs.height + Theme.smallGap }
        clip: true
        PagedRows {
            anchors.fill: parent
            visible: script.tab === SelectWorks.WorksTab
            source: script.works
            emptyIcon: "clapperboard"
            emptyText: "还没有带视频的已发布作品"
            delegate: PickedWorkRow { width: ListView.view.width; chosenId: script.chosenId }
        }
        PagedRows {
            anchors.fill: parent
            visible: script.tab === SelectWorks.DraftsTab
            source: script.drafts
            emptyIcon: "piano"
            emptyText: "还没有草稿"
            delegate: PickedWorkRow { width: ListView.view.width; chosenId: script.chosenId }
        }
    }
}
