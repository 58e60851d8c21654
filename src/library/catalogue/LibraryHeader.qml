import QtQuick
import Engine
import Library

// The `header` of the grid of all songs: the ways to textbooks, favourites and categories.
Column {
    id: root
    readonly property SongGrid grid: GridView.view as SongGrid
    readonly property real inset: Theme.gap / 2
    readonly property int songCount: grid ? grid.source.backingCount : 0

    width: grid ? grid.width : 0
    topPadding: Theme.smallGap
    spacing: Theme.gap

    LibraryPages { id: pages }

    Row {
        x: root.inset
        spacing: 2 * root.inset
        LibraryEntry {
            width: Math.floor(root.width / 2) - 2 * root.inset
            objectName: "libraryTextbooks"
            title: "教材"
            note: "一课一课打基础"
            icon: "book-open"
            dark: true
            onClicked: pages.jichuzhishiClick()
        }
        LibraryEntry {
            width: Math.floor(root.width / 2) - 2 * root.inset
            objectName: "libraryFavourites"
            title: "我的乐曲"
            note: "你收藏的曲子"
            icon: "folder-heart"
            onClicked: pages.wodeyuequClick()
        }
    }
    CategoryBar { width: parent.width }
    Item {
        width: parent.width
        height: heading.height
        Label { id: heading; x: root.inset; text: "全部曲目"; font.pixelSize: Theme.heading; strong: true }
        Label {
            anchors { right: parent.right; rightMargin: root.inset; baseline: heading.baseline }
            visible: root.songCount > 0
            text: root.songCount + " 首"
            color: Theme.inkFaint
            font.pixelSize: Theme.small
        }
    }
}
