import QtQuick
import Engine
import Device
import Home
import Lists
import Shell
import Works

// The first page: the search, the shortcuts, and the square with its tabs.
Page {
    SqureData { id: script }

    PageTitle { id: title; text: "琴房" }
    SearchEntry {
        id: search
        beside: title
        anchors { right: piano.left; rightMargin: Theme.gap }
        text: "搜索大家的作品"
        onClicked: script.ReachClick()
    }
    PianoButton {
        id: piano
        anchors { right: parent.right; rightMargin: Theme.pagePadding; verticalCenter: title.verticalCenter }
    }
    WorkGrid {
        id: feed
        objectName: "squareFeed"
        anchors { top: search.bottom; topMargin: Theme.smallGap; bottom: parent.bottom }
        source: script.works
        tips: PullTips {}
        emptyText: "暂无内容～"
        emptyIcon: script.tab === SqureData.LiveRooms ? "radio" : script.tab === SqureData.Downloaded ? "download" : "music"
        headRoom: head.height + Theme.smallGap

        // It lies over the room that is kept free, and moves with the rows until only the tabs are left.
        Rectangle {
            id: head
            parent: feed
            y: Math.round(Math.max(-tabs.y, feed.originY - feed.contentY))
            z: 1
            width: feed.width
            height: tabs.y + tabs.height
            color: Theme.paper
            Shortcuts {
                id: shortcuts
                y: Theme.smallGap
                width: parent.width
            }
            SquareTabs {
                id: tabs
                y: shortcuts.y + shortcuts.height
                width: parent.width
                square: script
            }
        }
    }
}
