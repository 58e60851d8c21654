import QtQuick
import Engine
import Shell
import Library

// The song library: the search, the ways to textbooks, favourites and categories, and all songs.
Page {
    LibraryPages { id: pages }
    PullRefttoRight { id: script }

    PageTitle { id: title; text: "曲库" }
    PressArea {
        id: search
        objectName: "librarySearch"
        anchors { left: title.right; leftMargin: Theme.pagePadding; right: parent.right; rightMargin: Theme.pagePadding
                  verticalCenter: title.verticalCenter }
        height: Theme.touch
        radius: height / 2
        onClicked: pages.sousuoClick()
        Rectangle {
            z: -1
            anchors.fill: parent
            radius: search.radius
            color: Theme.card
            border { color: Theme.line; width: Theme.hairline }
        }
        Row {
            x: Theme.gap + 6 * Design.u
            anchors.verticalCenter: parent.verticalCenter
            spacing: Theme.smallGap
            Icon { anchors.verticalCenter: parent.verticalCenter; name: "search"; size: 56 * Design.u; color: Theme.inkSoft }
            Label { anchors.verticalCenter: parent.verticalCenter; text: "想弹哪一首？"; color: Theme.inkFaint }
        }
    }
    SongGrid {
        anchors { top: search.bottom; topMargin: Theme.smallGap; bottom: parent.bottom }
        source: script.songs
        tips: SongTips {}
        objectName: "allSongs"
        emptyText: "曲库里还没有曲目"
        header: LibraryHeader {}
    }
}
