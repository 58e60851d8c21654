pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Lists

// Every kind of list on sample rows: the place to judge how they look and feel, and to copy from.
Page {
    id: page

    SampleLists { id: script }

    PageHeader { id: header; title: "列表"; onBack: page.close() }
    SegmentBar {
        id: kinds
        anchors { top: header.bottom; left: parent.left; right: parent.right; margins: Theme.pagePadding; topMargin: Theme.gap }
        choices: ["分页", "上拉", "方格", "拖动"]
    }
    ListRow {
        id: trouble
        anchors { top: kinds.bottom; left: parent.left; right: parent.right }
        title: "服务器出错"
        onClicked: script.serverFails = !script.serverFails
        Toggle { checked: script.serverFails; onToggled: on => script.serverFails = on }
    }
    Item {
        id: place
        anchors { top: trouble.bottom; left: parent.left; right: parent.right; bottom: parent.bottom }
        clip: true

        component SampleRow: ListRow {
            required property var model
            width: ListView.view.width
            icon: "music"
            title: model.Title
        }
        PagedRows {
            anchors.fill: parent
            visible: kinds.currentIndex === 0
            source: script.paged
            tips: PullTips {}
            delegate: SampleRow {}
        }
        PagedRows {
            anchors.fill: parent
            visible: kinds.currentIndex === 1
            source: script.held
            tips: LoadMoreTips {}
            delegate: SampleRow {}
        }
        PagedTiles {
            id: tiles
            anchors { fill: parent; margins: Theme.pagePadding - Theme.smallGap / 2; topMargin: Theme.smallGap; bottomMargin: 0 }
            visible: kinds.currentIndex === 2
            source: script.paged
            tips: PullTips { releaseToRefresh: "加载更多中 ..."; refreshed: "加载成功"; releaseForMore: "加载更多" }
            columns: rule.columns
            delegate: Item {
                id: tile
                required property var model
                width: tiles.cellWidth
                height: tiles.cellHeight
                Rectangle {
                    anchors { fill: parent; margins: Theme.smallGap / 2 }
                    radius: Theme.smallRadius
                    color: Theme.paperDeep
                    Label { anchors.centerIn: parent; text: tile.model.Id; font.pixelSize: Theme.heading }
                }
            }
            GridRule { id: rule; cell: Qt.size(280, 280); gap: Qt.size(30, 30) }
        }
        PressArea {
            id: puck
            visible: kinds.currentIndex === 3
            x: (place.width - width) / 2 + glide.position.x
            y: (place.height - height) / 2 + glide.position.y
            width: 400 * Design.u
            height: width
            radius: Theme.radius
            onDown: glide.OnPointerDown(mapToItem(place, point))
            onDragged: glide.OnDrag(mapToItem(place, point))
            onUp: glide.OnPointerUp()
            onVisibleChanged: glide.position = Qt.point(0, 0)
            PullableScrollView { id: glide }
            Rectangle {
                anchors.fill: parent
                radius: puck.radius
                color: Theme.accentSoft
                Label { anchors.centerIn: parent; text: "拖动我" }
            }
        }
    }
}
